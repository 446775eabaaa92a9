/*
 * Renders the rows of an order's details. The date and the order number both build on
 * `PaymentDetail`, so they too belong within a `<dl>`.
 */
import type { ReactNode } from 'react'
import { SelectableText } from '../../../kit/input/selectable-text.tsx'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { formatStoreOrderDate } from '../labels.ts'
import './detail.css'

/** A label and its value, within a `<dl>`. */
export function PaymentDetail({ label, children }: { label: string; children: ReactNode }) {
  return (
    <div className="payment-detail">
      <dt>{label}</dt>
      <dd>{children}</dd>
    </div>
  )
}

/** A date as `PaymentDetail`. Renders nothing if it is unknown. */
export function PaymentDate({
  label,
  seconds,
}: {
  label: string
  seconds: number | null | undefined
}) {
  // Zero counts as unknown, like null and undefined, so it never appears as a date in 1970.
  return seconds ? (
    <PaymentDetail label={label}>{formatStoreOrderDate(seconds)}</PaymentDetail>
  ) : null
}

/**
 * The number is selectable, so that a person can copy it.
 */
export function OrderNumber({ tradeNo }: { tradeNo: string }) {
  return (
    <PaymentDetail label={useAppLocalizations().storeOrderNumber}>
      <SelectableText>{tradeNo}</SelectableText>
    </PaymentDetail>
  )
}

/*
 * Turns devices and quota summaries into the texts that rows and pages show. The functions keep no
 * state and get the localizations passed in, so a component can call them while it renders.
 */
import {
  desktop,
  online,
  PlatformDevice,
  PlatformDeviceSummary,
} from '../../platform/operations/devices.ts'
import type { AppLocalizations } from '../../texts/app-localizations.ts'

export const typeLabel = (device: PlatformDevice, texts: AppLocalizations): string =>
  desktop(device) ? texts.platformDeviceTypeDesktop : texts.platformDeviceTypeMobile

/**
 * The fallback uses || because an empty model must also give way to the type.
 */
export const deviceName = (device: PlatformDevice, texts: AppLocalizations): string =>
  device.model || typeLabel(device, texts)

export const statusLabel = (device: PlatformDevice, texts: AppLocalizations): string =>
  online(device) ? texts.platformDeviceOnline : texts.platformDeviceOffline

export const quotaUsage = (summary: PlatformDeviceSummary, texts: AppLocalizations): string =>
  summary.unlimited
    ? texts.platformDeviceUnlimitedHint
    : texts.platformDeviceQuotaUsage(summary.used, summary.limit)

/** Used and allowed devices, such as "2 / 5". */
export const quotaFigure = (summary: PlatformDeviceSummary, texts: AppLocalizations): string =>
  summary.unlimited
    ? texts.platformDeviceUnlimited
    : texts.platformDeviceQuotaShort(summary.used, summary.limit)

/**
 * An empty app version stays empty instead of becoming a lone "v", so that joinDetails drops it:
 * "14" and "2.1" give "14 · v2.1", while "14" and "" give "14".
 */
export const versionsOf = ({
  osVersion,
  appVersion,
}: {
  osVersion: string
  appVersion: string
}) => [osVersion, appVersion && `v${appVersion}`]

/** Joins the details that aren't empty to one line. */
export const joinDetails = (details: readonly string[]): string =>
  details.filter(Boolean).join(' · ')

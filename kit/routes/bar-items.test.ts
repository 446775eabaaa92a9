/*
 * Checks `barItems` for a page and the one below it, with the upper page set by hand to a given
 * moment of its opening or closing.
 */
import { expect, test } from 'vitest'
import { barItems } from './bar-items.ts'
import { BaseNavigator } from './base-navigator.tsx'

const rest = { lifted: false, moving: false, shown: true, tracking: null }
const hidden = { ...rest, shown: false }
const lifted = { lifted: true, moving: true }

test.each([
  {
    name: 'a card on its way',
    presence: 0.1,
    below: { ...hidden, moving: true },
    own: { ...rest, moving: true },
  },
  { name: 'a card in place', presence: 1, below: hidden, own: rest },
  {
    name: 'a card that leaves',
    presence: 0.9,
    isLeaving: true,
    below: { ...rest, moving: true },
    own: { ...hidden, moving: true },
  },
  { name: 'a page that fades', presence: 0.5, isMobile: false, below: rest, own: rest },
  {
    name: 'a page that grows',
    presence: 0.5,
    grows: true,
    below: { ...hidden, ...lifted },
    own: { ...rest, ...lifted },
  },
  {
    name: 'a grown page that is drawn',
    presence: 0.999999,
    grows: true,
    dragProgress: 0.45,
    below: { ...hidden, ...lifted, tracking: expect.closeTo(1 / 12) },
    own: { ...rest, ...lifted, tracking: 0.25 },
  },
])('what $name tells its bar and that of the page below', (row) => {
  const navigator = new BaseNavigator()
  navigator.setIsMobile(row.isMobile ?? true)
  const nothing = () => null
  void navigator.open('page', nothing, nothing, { recedesBelow: row.grows })
  const { top, first } = navigator
  top.dragProgress = row.dragProgress ?? null
  top.presence.jumpTo(row.presence)
  // A page that leaves counts as come only at a presence of exactly 1, so 0.9 already hides its
  // items.
  if (row.isLeaving) top.close(null)
  expect([barItems(first), barItems(top)]).toEqual([row.below, row.own])
})

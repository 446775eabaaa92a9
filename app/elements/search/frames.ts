import { clamp } from '../../../kit/motion/clamp.ts'
import { type Curve, curves } from '../../../kit/motion/curve.ts'
import { lerp } from '../../../kit/motion/lerp.ts'
import { dropletSpring } from '../../../kit/motion/spring.ts'
import { SpringSimulation } from '../../../kit/motion/spring-simulation.ts'

/** The animated values of an app bar's search. "Lead" is the search button, or the button group that contains it. */
export type SearchFrame = Readonly<typeof closedFrame>

export const closedFrame = {
  /** The growth of the pill from the lead to the whole field, and of the buttons beside it. */
  growth: 0,
  /** How far the search button has shrunk within its group. */
  leadCollapse: 0,
  /** How far the pill's origin has moved from the lead to the back button. */
  towardBack: 0,
  /** How far an ungrouped search button has moved towards the field. */
  glide: 0,

  // Opacities of the parts of the bar and of the search field.
  overBar: 0,
  title: 1,
  leading: 1,
  lead: 1,
  glyph: 1,
  actions: 1,
  sideItems: 0,
  fieldContent: 0,
  pillGlyph: 0,

  // How much everything, the lead and the pill are enlarged.
  lift: 0,
  groupSwell: 0,
  fieldLift: 0,

  // Scales of an ungrouped search button, and of the buttons beside the pill.
  squash: 1,
  sideScale: 1,
}

export const openFrame: SearchFrame = {
  ...closedFrame,
  growth: 1,
  leadCollapse: 1,
  overBar: 1,
  sideItems: 1,
  fieldContent: 1,
  title: 0,
  leading: 0,
  lead: 0,
  glyph: 0,
  actions: 0,
}

/**
 * The closing animation: into a button group, onto an ungrouped button of a wide bar, or, on a compact bar, with a
 * button that drops back separately while the pill shrinks to nothing ("droplet") or into the back button ("pinch").
 */
export type SearchReturn = 'group' | 'morph' | 'droplet' | 'pinch'

/** All values but `growth`, `time` seconds after the animation has started from another frame. */
export function timedFrame(
  way: 'opening' | SearchReturn,
  from: SearchFrame,
  time: number,
): SearchFrame {
  const frame = { ...from }
  for (const [channel, steps] of Object.entries(timings[way]) as [keyof SearchFrame, Step[]][]) {
    for (const [target, start, end, curve = curves.linear] of steps) {
      frame[channel] = lerp(frame[channel], target, curve(clamp((time - start) / (end - start))))
    }
  }
  if (way === 'morph') {
    frame.groupSwell += 0.8 * bump((time - 0.25) / 0.26, 18)
    frame.fieldLift = frame.groupSwell
  } else if (way === 'droplet') {
    frame.glide = 0.25 * (1 - droplet.positionAt(time) - 0.71 * bump(time / 0.19, 5.7))
    frame.squash = 0.25 + 0.75 * droplet.positionAt(Math.max(0, time - 0.31))
  } else if (way === 'pinch') {
    frame.glide = 0.46 * (1 - droplet.positionAt(time))
    frame.squash = droplet.positionAt(time)
  } else if (way === 'group') {
    frame.lead = frame.actions
  }
  return frame
}

const droplet = new SpringSimulation(dropletSpring, 0, 1)

/** A curve that rises to 1 at 1, and falls again. */
const bump = (at: number, sharpness: number) =>
  at > 0 ? at ** sharpness * Math.exp(sharpness * (1 - at)) : 0

/** Changes a value to `target` between two times in seconds. */
type Step = readonly [target: number, start: number, end: number, curve?: Curve]
type Timing = Partial<Record<keyof SearchFrame, readonly Step[]>>

const { easeOut, easeInOut } = curves

/** Resets values that the interrupted animation has changed and the next one doesn't use. */
const resetting: Timing = {
  lift: [[0, 0, 0.1]],
  groupSwell: [[0, 0, 0.1]],
  fieldLift: [[0, 0, 0.1]],
  pillGlyph: [[0, 0, 0.03]],
  glide: [[0, 0, 0.05]],
  squash: [[1, 0, 0.05]],
  sideScale: [[1, 0, 0.05]],
}

const closing: Timing = {
  ...resetting,
  leadCollapse: [[0, 0.17, 0.33, easeInOut]],
  title: [[1, 0.08, 0.19]],
  actions: [[1, 0.18, 0.26]],
  fieldContent: [[0, 0, 0.04]],
  leading: [[1, 0.16, 0.19]],
  towardBack: [
    [1, 0, 0.08],
    [0, 0.4, 0.41],
  ],
  overBar: [[0, 0.19, 0.29]],
  sideItems: [[0, 0.11, 0.2]],
}

const dropping: Timing = {
  ...closing,
  sideItems: [[0, 0, 0.03]],
  sideScale: [[0, 0, 0.05]],
  lead: [[1, 0, 0.02]],
}

const closingLift: Step[] = [
  [1, 0.06, 0.16, easeOut],
  [0, 0.21, 0.32, easeInOut],
]

const timings: Record<'opening' | SearchReturn, Timing> = {
  opening: {
    ...resetting,
    leadCollapse: [[1, 0, 0.08, easeOut]],
    overBar: [[1, 0, 0.05]],
    title: [[0, 0, 0.08]],
    actions: [[0, 0.02, 0.08]],
    sideItems: [[1, 0.08, 0.2]],
    fieldContent: [[1, 0.07, 0.22]],
    glyph: [[0, 0, 0.03]],
    leading: [[0, 0, 0.02]],
    towardBack: [[0, 0, 0.08]],
    lift: [
      [1, 0.02, 0.12, easeOut],
      [0, 0.16, 0.29, easeInOut],
    ],
    lead: [[0, 0.02, 0.08]],
  },
  group: {
    ...closing,
    glyph: [[1, 0.3, 0.46]],
    groupSwell: [
      [1, 0.27, 0.36, easeOut],
      [0, 0.36, 0.55, easeInOut],
    ],
    lift: closingLift,
  },
  morph: {
    ...closing,
    overBar: [[0, 0.62, 0.7]],
    glyph: [[1, 0, 0.02]],
    lead: [[1, 0.61, 0.62]],
    pillGlyph: [[1, 0.33, 0.45]],
  },
  droplet: { ...dropping, overBar: [[0, 0.02, 0.12]], glyph: [[1, 0.3, 0.5]] },
  pinch: { ...dropping, glyph: [[1, 0.14, 0.3]], lift: closingLift },
}

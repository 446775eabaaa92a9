/*
 * Draws the mascot as one SVG in which only the face depends on the expression. The expression
 * picks a pair of names from a table, one for the eyes and one for the mouth, and each name picks
 * a ready-made SVG fragment. These fragments are built once, when the module loads, and each
 * drawing places them on the same body.
 */
import { type ReactNode, useId } from 'react'
import type { PebboMascotExpression } from './expression.ts'
import './pebbo.css'

interface PebboProps {
  expression: PebboMascotExpression
  /** SVG elements behind the mascot's body. */
  children?: ReactNode
}

/** The drawing of Pebbo, the mascot: a pebble with a face. */
export function Pebbo({ expression, children }: PebboProps) {
  // SVG ids are shared by the whole document, so each drawing needs its own id for its gradient.
  // With a fixed id, a second mascot on the page would take its fill from the first one's
  // gradient.
  const body = useId()
  const [eye, mouth] = faces[expression]
  return (
    <svg className="pebbo" viewBox="0 0 200 200" aria-hidden="true">
      <radialGradient id={body} cx="0.36" cy="0.24" r="0.86">
        <stop offset="0" stopColor="#ffc39b" />
        <stop offset="0.45" stopColor="#f8884a" />
        <stop offset="1" stopColor="#dc5a1e" />
      </radialGradient>
      {children}
      <ellipse className="foot" cx="72" cy="188" rx="20" ry="9" />
      <ellipse className="foot" cx="128" cy="188" rx="20" ry="9" />
      <path
        d="M104 16C152 17 186 62 187 112C188 162 152 188 100 188C48 188 13 162 14 114C15 62 56 15 104 16Z"
        fill={`url(#${body})`}
      />
      <ellipse className="shine" cx="66" cy="52" rx="20" ry="10" transform="rotate(-36 66 52)" />
      <ellipse className="cheek" cx="48" cy="128" rx="13" ry="8" />
      <ellipse className="cheek" cx="152" cy="128" rx="13" ry="8" />
      <g transform="translate(70 106)">{eyes[eye]}</g>
      <g transform="translate(130 106)">{eyes[eye]}</g>
      <g transform="translate(100 134)">{mouths[mouth]}</g>
    </svg>
  )
}

/** The mascot with waving arms, for invitations. */
export function WavingPebbo() {
  // The arms are passed as children, which are painted before the feet and the body, so they seem
  // to come out from behind.
  return (
    <Pebbo expression="paid">
      <path className="arms" d="M34 132Q2 122 -2 86M172 128Q192 136 194 154" />
    </Pebbo>
  )
}

/**
 * The light moves further than the pupil, which makes the glance clearer: for a look of (6, 0) the
 * pupil is at x 6 and the light at 6 * 1.6 - 3 = 6.6. It must be defined above `eyes`, which calls
 * it while the module loads.
 */
const openEye = (lookX: number, lookY: number) => (
  <>
    <ellipse className="ink" cx={lookX} cy={lookY} rx="10" ry="13" />
    <circle className="light" cx={lookX * 1.6 - 3} cy={lookY * 1.4 - 5} r="4" />
  </>
)

/**
 * Drawn around (0, 0). The same fragment is used at x 70 and x 130 without mirroring, so both eyes
 * look the same way.
 */
const eyes = {
  open: openEye(0, 0),
  up: openEye(3, -5),
  aside: openEye(6, 0),
  tired: (
    <>
      <path className="ink" d="M-11 0A11 13 0 0 0 11 0Z" />
      <path className="stroke" d="M-13 0H13" />
    </>
  ),
  happy: <path className="stroke" d="M-11 4Q0 -14 11 4" />,
  asleep: <path className="stroke" d="M-11 0Q0 10 11 0" />,
  hurt: <path className="stroke" d="M-8 -8L8 8M8 -8L-8 8" />,
} satisfies Record<string, ReactNode>

const mouths = {
  smile: <path className="stroke" d="M-13 0Q0 14 13 0" />,
  laugh: (
    <>
      <path className="ink" d="M-17 -3Q0 2 17 -3Q15 21 0 21T-17 -3Z" />
      <path className="tongue" d="M-9 15Q0 8 9 15Q5 20 0 20T-9 15Z" />
    </>
  ),
  calm: <path className="stroke" d="M-7 2Q0 8 7 2" />,
  flat: <path className="stroke" d="M-9 4H9" />,
  sad: <path className="stroke" d="M-11 9Q0 -3 11 9" />,
  wavy: <path className="stroke" d="M-14 5Q-7 -3 0 5T14 5" />,
  surprised: <ellipse className="ink" cy="5" rx="6" ry="7" />,
} satisfies Record<string, ReactNode>

/**
 * The type demands a face for each expression, and `satisfies` above keeps the exact names, so a
 * misspelled eye or mouth fails the type check.
 */
const faces: Record<PebboMascotExpression, [keyof typeof eyes, keyof typeof mouths]> = {
  connected: ['happy', 'laugh'],
  connecting: ['up', 'surprised'],
  disconnected: ['asleep', 'calm'],
  exhausted: ['tired', 'wavy'],
  expired: ['open', 'sad'],
  failed: ['hurt', 'sad'],
  free: ['open', 'smile'],
  guest: ['aside', 'calm'],
  noPlan: ['aside', 'flat'],
  paid: ['open', 'laugh'],
}

/** A position or a distance on the screen in pixels, or a velocity in pixels per second. */
export interface Offset {
  readonly x: number
  readonly y: number
}

export interface Size {
  readonly width: number
  readonly height: number
}

/** A rectangle that can be given as a `style`. */
export type Box = Readonly<Record<'left' | 'top' | 'width' | 'height', number>>

/** A rectangle by its sides. A `DOMRect` is one. */
export interface Edges {
  readonly left: number
  readonly top: number
  readonly right: number
  readonly bottom: number
}

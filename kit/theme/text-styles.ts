import { propertyName } from './property-name.ts'

/** The styles in which the kit sets text. Sizes are pixels at a text scale of 1. */
export const appTextStyles = {
  largeTitle: { fontSize: 34, lineHeight: 41, weight: 400, emphasizedWeight: 700 },
  title1: { fontSize: 28, lineHeight: 34, weight: 400, emphasizedWeight: 700 },
  pageTitle: { fontSize: 24, lineHeight: 30, weight: 600, emphasizedWeight: 700 },
  title2: { fontSize: 22, lineHeight: 28, weight: 400, emphasizedWeight: 700 },
  title3: { fontSize: 20, lineHeight: 25, weight: 400, emphasizedWeight: 600 },
  headline: { fontSize: 17, lineHeight: 22, weight: 600, emphasizedWeight: 600 },
  body: { fontSize: 17, lineHeight: 22, weight: 400, emphasizedWeight: 600 },
  callout: { fontSize: 16, lineHeight: 21, weight: 400, emphasizedWeight: 600 },
  subheadline: { fontSize: 15, lineHeight: 20, weight: 400, emphasizedWeight: 600 },
  footnote: { fontSize: 13, lineHeight: 18, weight: 400, emphasizedWeight: 600 },
  caption1: { fontSize: 12, lineHeight: 16, weight: 400, emphasizedWeight: 600 },
  caption2: { fontSize: 11, lineHeight: 13, weight: 400, emphasizedWeight: 600 },
}

export type AppTextStyle = keyof typeof appTextStyles

/** The style as a value of the CSS property `font`. */
export function fontOf(style: AppTextStyle, emphasized = false): string {
  return `var(${fontProperty(style, emphasized)})`
}

/** A value of the CSS property `font` for any weight and size. One rem is 16 pixels times the text scale. */
function customFont(weight: number, lineHeight: number, fontSize: number): string {
  return `${weight} ${fontSize / 16}rem / ${lineHeight / 16}rem var(--font)`
}

/** Every style as a custom property. */
export const fontProperties = Object.fromEntries(
  Object.entries(appTextStyles).flatMap(([name, style]) => {
    const { fontSize, lineHeight, weight, emphasizedWeight } = style
    return [
      [fontProperty(name, false), customFont(weight, lineHeight, fontSize)],
      [fontProperty(name, true), customFont(emphasizedWeight, lineHeight, fontSize)],
    ]
  }),
)

function fontProperty(style: string, emphasized: boolean): string {
  return propertyName('text', style, ...(emphasized ? ['emphasized'] : []))
}

/*
 * Lists each text style with its name, size and line height, over the same sentence twice: in its
 * plain font, and in the one `fontOf` gives when its second argument is true.
 */
import { type AppTextStyle, appTextStyles, fontOf } from '../../theme/text-styles.ts'
import './text-styles.css'

export function TextStyles() {
  return (
    <div className="text-styles">
      {Object.entries(appTextStyles).map(([name, { fontSize, lineHeight }]) => (
        <div key={name}>
          <code>
            {name} {fontSize} / {lineHeight}
          </code>
          <p style={{ font: fontOf(name as AppTextStyle) }}>Quick, calm and right</p>
          <p style={{ font: fontOf(name as AppTextStyle, true) }}>Quick, calm and right</p>
        </div>
      ))}
    </div>
  )
}

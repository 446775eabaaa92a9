/** A text such as "First order · 2024-03-07", which wraps after a " · " rather than within a date. */
export function Facts({ text }: { text: string }) {
  return text.split(/(?<= · )/).map((fact, index) => (
    <span key={index} style={whole}>
      {fact}
    </span>
  ))
}

const whole = { display: 'inline-block', whiteSpace: 'pre-wrap', overflowWrap: 'anywhere' } as const

import drawing from './brand-logo.svg'

/** The mark of the brand. It only decorates: the name stands beside it. */
export function BrandLogo({ size }: { size: number }) {
  return <img src={drawing} alt="" width={size} height={size} draggable={false} />
}

import drawing from './brand-logo.svg'

/** The brand's logo. It has no text alternative, because the brand's name stands beside it. */
export function BrandLogo({ size }: { size: number }) {
  return <img src={drawing} alt="" width={size} height={size} draggable={false} />
}

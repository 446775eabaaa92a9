/** The error correction codewords of a block: the remainder of its division by the generator polynomial. */
export function correctionOf(block: readonly number[], degree: number): number[] {
  const generator = generatorOf(degree)
  const rest = [...block, ...Array.from({ length: degree }, () => 0)]
  for (let at = 0; at < block.length; at++) {
    const factor = rest[at]!
    for (const [index, term] of generator.entries()) rest[at + index]! ^= multiply(term, factor)
  }
  return rest.slice(block.length)
}

/** The generator polynomial, which is the product of all (x − 2ⁱ) with i < degree, highest term first. */
function generatorOf(degree: number): number[] {
  let terms = [1]
  for (let step = 0, root = 1; step < degree; step++, root = multiply(root, 2)) {
    const former = terms
    terms = [...former, 0].map((term, index) => term ^ multiply(former[index - 1] ?? 0, root))
  }
  return terms
}

/** Multiplies in the Galois field GF(256), modulo x⁸ + x⁴ + x³ + x² + 1. */
function multiply(a: number, b: number): number {
  let product = 0
  for (let bit = 7; bit >= 0; bit--) {
    product = (product << 1) ^ ((product >> 7) * 0x11d) ^ (((b >> bit) & 1) * a)
  }
  return product
}

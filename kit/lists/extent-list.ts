/**
 * The extent (height) and the offset of each item of a long list, in a Fenwick tree: changing and finding one take
 * logarithmic time.
 */
export class ExtentList {
  #extents = new Float64Array()
  /** The Fenwick tree. Entry i is the sum of the last `lowestBit(i)` extents before item i. */
  #sums = new Float64Array(1)
  #estimate: number
  #isEstimateLearned = false

  constructor(estimate: number) {
    this.#estimate = estimate
  }

  get length(): number {
    return this.#extents.length
  }

  /** New items have the estimated extent until they are measured. */
  resize(length: number): void {
    if (length === this.length) return
    const extents = new Float64Array(length).fill(this.#estimate)
    extents.set(this.#extents.subarray(0, length))
    const sums = new Float64Array(length + 1)
    for (let i = 1; i <= length; i++) {
      sums[i]! += extents[i - 1]!
      const next = i + lowestBit(i)
      if (next <= length) sums[next]! += sums[i]!
    }
    this.#extents = extents
    this.#sums = sums
  }

  /** Sets measured extents. The first ones also become the estimate for all other items: then it returns true. */
  learn(known: readonly (readonly [index: number, extent: number])[]): boolean {
    const sum = known.reduce((before, [, extent]) => before + extent, 0)
    // Hidden items have no height.
    if (sum === 0) return false
    const isFirst = !this.#isEstimateLearned
    if (isFirst) {
      this.#isEstimateLearned = true
      this.#estimate = Math.round(sum / known.length)
      const { length } = this
      this.resize(0)
      this.resize(length)
    }
    for (const [index, extent] of known) this.#setExtent(index, extent)
    return isFirst
  }

  /** The offset at which an item begins. For `length`, it is the extent of the whole list. */
  offsetForIndex(index: number): number {
    let offset = 0
    for (let i = index; i > 0; i -= lowestBit(i)) offset += this.#sums[i]!
    return offset
  }

  /** The index of the item at this offset; beyond the end of the list, its length. */
  indexForOffset(offset: number): number {
    let index = 0
    let rest = offset
    for (let step = 2 ** Math.floor(Math.log2(this.length)); step >= 1; step /= 2) {
      if (index + step > this.length || this.#sums[index + step]! > rest) continue
      index += step
      rest -= this.#sums[index]!
    }
    return index
  }

  #setExtent(index: number, extent: number): void {
    const difference = extent - this.#extents[index]!
    if (difference === 0) return
    this.#extents[index] = extent
    for (let i = index + 1; i <= this.length; i += lowestBit(i)) this.#sums[i]! += difference
  }
}

function lowestBit(value: number): number {
  return value & -value
}

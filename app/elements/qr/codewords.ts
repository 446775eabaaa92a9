import { correctionOf } from './reed-solomon.ts'
import { blocksOf, type CorrectionLevel, versions } from './versions.ts'

/** The smallest QR version that holds the text, with its codewords; null if the text is too long for any. */
export function codewordsOf(text: string, level: CorrectionLevel) {
  const bytes = new TextEncoder().encode(text)
  const charset = /[^\0-\xff]/.test(text) ? utf8Header : ''
  const headerFor = (version: number) =>
    charset + byteMode + bitsOf(bytes.length, version < 10 ? 8 : 16)
  const version = versions.find(
    (version) =>
      headerFor(version).length + 8 * bytes.length <= 8 * blocksOf(version, level).dataLength,
  )
  if (!version) return null

  const { count, correctionLength, dataLength } = blocksOf(version, level)
  const bits = headerFor(version) + Array.from(bytes, (byte) => bitsOf(byte, 8)).join('')
  const blocks = split(padded(bits, dataLength), count)
  const corrections = blocks.map((block) => correctionOf(block, correctionLength))
  return { version, codewords: [...interleave(blocks), ...interleave(corrections)] }
}

const bitsOf = (value: number, length: number) => value.toString(2).padStart(length, '0')

const utf8Header = `0111${bitsOf(26, 8)}`
const byteMode = '0100'

/** Adds the terminator of up to four zero bits, and then the alternating pad bytes. */
function padded(bits: string, length: number): number[] {
  const used = Math.ceil((bits.length + 4) / 8)
  return Array.from({ length }, (_, at) => {
    if (at >= used) return (at - used) % 2 ? 0x11 : 0xec
    return Number.parseInt(bits.slice(8 * at, 8 * at + 8).padEnd(8, '0'), 2)
  })
}

function split(data: readonly number[], count: number): number[][] {
  const length = Math.floor(data.length / count)
  const short = count - (data.length % count)
  const startOf = (block: number) => block * length + Math.max(0, block - short)
  return Array.from({ length: count }, (_, block) => data.slice(startOf(block), startOf(block + 1)))
}

/** Takes the first codeword of each block, then the second of each, so that damage is spread over all blocks. */
function interleave(blocks: readonly (readonly number[])[]): number[] {
  return blocks.at(-1)!.flatMap((_, at) => blocks.flatMap((block) => block[at] ?? []))
}

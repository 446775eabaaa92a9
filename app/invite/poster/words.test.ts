import { expect, test } from 'vitest'
import { currentAppLocalizations } from '../../texts/app-localizations.ts'
import { PlatformInviteOverview } from '../records.ts'
import { breakLines } from './lines.ts'
import { inviteShareText, posterWords } from './words.ts'

const texts = currentAppLocalizations.value

test.each([
  ['https://ann:secret@go.test:8443/join?code=A#top', 'go.test/join'],
  ['https://go.test/?code=A', 'go.test'],
  ['go.test/join', 'go.test/join'],
  ['go.test:8443', 'go.test:8443'],
])('%s stands on a poster as %s', (link, short) => {
  expect(posterWords(texts, PlatformInviteOverview.fromJson({ link })).shortLink).toBe(short)
})

test('without a gift, none is promised', () => {
  const overview = PlatformInviteOverview.fromJson({ code: 'A', link: 'L', invitee_bonus_days: 0 })
  expect([posterWords(texts, overview).headline, inviteShareText(texts, overview)]).toEqual([
    'I use Torvane VPN.\nJoin me',
    'I use Torvane VPN. Sign up with my code A: L',
  ])
})

test.each([
  ['one two three\nfour', 9, ['one two', 'three', 'four']],
  ['one fourth, five', 9, ['one', 'fourth,', 'five']],
  ['招待コードを入力してね。招待', 9, ['招待コードを入力して', 'ね。招待']],
  ['ABCDEFGHIJKLMNOPQRSTUVWXYZ', 2, ['ABCDEFGHIJ', 'KLMNOPQRS…']],
])('%j is broken into lines of ten letters', (text, maxLines, lines) => {
  expect(breakLines(text, (line) => line.length <= 10, maxLines)).toEqual(lines)
})

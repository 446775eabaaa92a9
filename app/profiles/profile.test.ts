import { expect, test } from 'vitest'
import { normalProfile, optimizeLabel, Profile, realLabel } from './profile.ts'

test.each([
  [{ label: ' Home ' }, 'Home'],
  [{ label: '  ', url: 'https://sub.example.com:8443/token' }, 'sub.example.com'],
  [{ url: 'https://me:a@b@sub.example.com/token' }, 'sub.example.com'],
  [{ url: 'file:///profile.yaml' }, '7'],
  [{}, '7'],
])('%j is called "%s"', (fields, label) => {
  expect(realLabel({ ...normalProfile(fields), id: 7n })).toBe(label)
})

test('gives a profile a label that no other one has', () => {
  const home = normalProfile({ label: 'Home' })
  const other = { ...home, id: home.id + 1n }
  expect(optimizeLabel([home, other], home).label).toBe('Home(1)')
  expect(optimizeLabel([home], home)).toEqual(home)
})

test('reads what older versions left out', () => {
  const { id, ...fields } = Profile.fromJson({ id: 7.5, autoUpdateDuration: 86_400_000_000 })
  expect(id).toBe(7n)
  const { id: _, ...ofNewOne } = normalProfile({})
  expect(fields).toEqual(ofNewOne)
})

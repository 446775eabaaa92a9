import { beforeEach, expect, onTestFinished, test } from 'vitest'
import { userEvent } from 'vitest/browser'
import { show } from '../testing/show.tsx'
import { followRemoteControl } from './remote-control.ts'

beforeEach(async () => {
  show(
    <>
      <button type="button">Back</button>
      <div id="page" style={{ height: 200, overflow: 'auto' }}>
        <input aria-label="Name" defaultValue="ab" />
        <label style={{ display: 'block' }}>
          <input type="checkbox" /> IPv6
        </label>
        <p style={{ height: 1500 }}>Much to read</p>
        <button type="button">Accept</button>
      </div>
      <div inert>
        <button type="button">Covered</button>
      </div>
      <button type="button">Home</button>
    </>,
  )
  onTestFinished(followRemoteControl())
  await expect.poll(focused).toBe('Back')
})

const focused = () => {
  const element = document.activeElement as HTMLElement
  return element.ariaLabel ?? element.closest('label')?.textContent.trim() ?? element.textContent
}

const press = async (...keys: string[]) => {
  for (const key of keys) await userEvent.keyboard(`{${key}}`)
}

test('a text field keeps the arrows until its end', async () => {
  await press('ArrowDown')
  expect(focused()).toBe('Name')
  ;(document.activeElement as HTMLInputElement).setSelectionRange(1, 1)
  await press('ArrowLeft')
  expect((document.activeElement as HTMLInputElement).selectionStart).toBe(0)
  await press('ArrowUp')
  expect(focused()).toBe('Back')
})

test('the key to select switches what others click', async () => {
  await press('ArrowDown', 'ArrowDown')
  expect(focused()).toBe('IPv6')
  await press('Enter')
  expect(document.querySelector<HTMLInputElement>('[type=checkbox]')?.checked).toBe(true)
})

test('what lies between two controls is scrolled, not skipped', async () => {
  const page = document.querySelector('#page')!
  await press('ArrowDown', 'ArrowDown', 'ArrowDown')
  expect(focused()).toBe('IPv6')
  await expect.poll(() => page.scrollTop).toBe(100)
  page.scrollTop = 1300
  await press('ArrowDown')
  expect(focused()).toBe('Accept')
  page.scrollTop = 1e6
  await press('ArrowDown')
  expect(focused()).toBe('Home')
})

test('a control that goes leaves the focus to another', async () => {
  await press('ArrowDown')
  document.activeElement!.parentElement!.inert = true
  await expect.poll(focused).toBe('Back')
})

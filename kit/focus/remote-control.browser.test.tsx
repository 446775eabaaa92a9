import { createRoot } from 'react-dom/client'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { followRemoteControl } from './remote-control.ts'

beforeEach(async () => {
  const place = document.body.appendChild(document.createElement('div'))
  const root = createRoot(place)
  onTestFinished(() => {
    root.unmount()
    place.remove()
  })
  root.render(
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
  await vi.waitFor(() => expect(document.querySelector('#page')).not.toBe(null))
  onTestFinished(followRemoteControl())
  await vi.waitFor(() => expect(focused()).toBe('Back'))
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
  await vi.waitFor(() => expect(page.scrollTop).toBe(100))
  page.scrollTop = 1400
  await press('ArrowDown')
  expect(focused()).toBe('Accept')
  page.scrollTop = 1e6
  await press('ArrowDown')
  expect(focused()).toBe('Home')
})

test('a control that goes leaves the focus to another', async () => {
  await press('ArrowDown')
  document.activeElement!.parentElement!.inert = true
  await vi.waitFor(() => expect(focused()).toBe('Back'))
})

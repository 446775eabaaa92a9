import { createHash } from 'node:crypto'
import type { ReactElement } from 'react'
import { afterEach, expect, test, vi } from 'vitest'
import { slowServer, testServer } from '../../host/testing/test-server.ts'
import { waitTimeoutMs } from '../../tools/testing/wait-timeout.ts'
import { type Dialogs, dialogsProvider } from '../elements/messages/dialogs.ts'
import { AppSettingProps } from '../settings/app-setting-props.ts'
import { type Override, override } from '../state/container/container.ts'
import { type App, appProvider } from '../state/machine/app-plugin.ts'
import { appPathProvider, deviceProvider } from '../state/machine/device.ts'
import { versionProvider } from '../state/machine/facts.ts'
import { httpClientProvider } from '../state/machine/http-client.ts'
import { packageInfoProvider } from '../state/machine/package-info.ts'
import { appSettingProvider } from '../state/settings.ts'
import { testContainer } from '../state/testing/test-container.ts'
import { type Release, type ReleaseService, releaseServiceProvider } from './check-for-update.ts'
import { commonActionProvider } from './common-action.tsx'
import { type UpdateDownload, updateDownloadStateProvider } from './update-download.ts'

afterEach(() => vi.restoreAllMocks())

const content = 'the package'
const sha256 = createHash('sha256').update(content).digest('hex')

/** A release of the service with this download URL. */
const release = (
  downloadUrl: string,
  changes: Partial<Release['platformUpdate']> = {},
): Release => ({
  tagName: '1.3.0+9',
  body: 'Faster',
  platformUpdate: {
    version: '1.3.0',
    buildNumber: 9,
    releaseNotes: 'Faster',
    filename: 'torvane.apk',
    sha256,
    downloadUrl,
    forced: false,
    ...changes,
  },
})

/**
 * A phone, or a desktop machine that can't update the app itself. `answers` are the person's answers to the dialogs.
 */
async function open(
  answers: (boolean | null)[],
  { abi = 'android_arm64', overrides = [] as readonly Override[] } = {},
) {
  const dialogs = {
    showBanner: vi.fn<Dialogs['showBanner']>(),
    showMessage: vi.fn<Dialogs['showMessage']>(async () => answers.shift() ?? null),
    showAlert: vi.fn<Dialogs['showAlert']>(async () => true),
    showCommonDialog: vi.fn<Dialogs['showCommonDialog']>(async () => null),
  }
  const state = await testContainer([
    override(dialogsProvider, dialogs as unknown as Dialogs),
    override(versionProvider, 34),
    ...overrides,
  ])
  const { system, links, files } = state.read(deviceProvider)
  const phone = state.read(appProvider) as App
  vi.spyOn(phone, 'clearDownloads').mockResolvedValue()
  vi.spyOn(phone, 'downloadFile').mockImplementation(async ({ url, path }, signal) => {
    await state.read(httpClientProvider).download({ url }, path, signal)
  })
  vi.spyOn(system, 'abi').mockResolvedValue(abi)
  return {
    ...dialogs,
    state,
    actions: state.notifier(commonActionProvider),
    visit: vi.spyOn(links, 'open').mockResolvedValue(),
    install: vi.spyOn(state.read(appProvider) as App, 'installPackage').mockResolvedValue(0),
    progress: () => state.read(updateDownloadStateProvider),
    packages: () => files.list(state.read(appPathProvider).updateDirPath),
  }
}

/** Serves the package, and returns its URL. */
const published = async () =>
  `http://127.0.0.1:${await testServer((_, response) => response.end(content))}/`

test('downloads a release that the person wants, and installs it when they tap', async () => {
  const { actions, install, showBanner, showMessage, progress, packages } = await open([
    true,
    false,
  ])
  await actions.checkUpdateResultHandle(release(await published()))
  await expect.poll(progress).toMatchObject({ status: 'ready' })
  expect(await packages()).toEqual(['torvane.apk'])
  install.mockResolvedValue(1)
  showBanner.mock.lastCall?.[1]?.onTap?.()
  await expect.poll(() => showMessage.mock.calls).toHaveLength(2)
  expect(install).toHaveBeenCalledOnce()
  expect(showMessage.mock.lastCall).toMatchObject([
    expect.stringContaining('could not be installed'),
    { title: 'Update failed' },
  ])
  expect([progress(), await packages()]).toEqual([null, []])
})

test('installs nothing that was not published', async () => {
  const { actions, showMessage, visit, progress, packages } = await open([true, true])
  const offered = release(await published(), { sha256: '0'.repeat(64) })
  await actions.checkUpdateResultHandle(offered)
  await expect.poll(() => visit.mock.calls).toEqual([[offered.platformUpdate?.downloadUrl]])
  expect(showMessage.mock.lastCall?.[1]).toMatchObject({ title: 'Update failed' })
  expect([progress(), await packages()]).toEqual([null, []])
})

test('says nothing of a download that was cancelled', async () => {
  const { url, next } = await slowServer()
  const { state, actions, showMessage, progress } = await open([true, true])
  await actions.checkUpdateResultHandle(release(url))
  await next()
  await actions.checkUpdateResultHandle(release('http://other.test'))
  state.notifier(updateDownloadStateProvider).cancelUpdateDownload()
  await expect.poll(progress).toBeNull()
  expect(showMessage).toHaveBeenCalledTimes(2)
})

test.each([
  ['declines', false, false, false],
  ['closes the offer', null, false, true],
  ['declines what they asked for', false, true, true],
])('goes on looking for updates unless the person %s', async (_, answer, isUser, expected) => {
  const { state, actions } = await open([answer])
  await actions.checkUpdateResultHandle(release('http://page.test'), { isUser })
  expect(state.read(appSettingProvider).autoCheckUpdate).toBe(expected)
})

test('leads to the page of the release where the app can’t update itself', async () => {
  const { actions, showMessage, showAlert, visit, progress } = await open([true], {
    abi: 'linux_x64',
  })
  await actions.checkUpdateResultHandle(release('http://page.test'))
  expect(showMessage.mock.lastCall?.[1]).toMatchObject({ confirmText: 'Download' })
  expect(visit.mock.calls).toEqual([['http://page.test']])
  expect(progress()).toBeNull()

  await actions.checkUpdateResultHandle(undefined)
  expect(showAlert).not.toHaveBeenCalled()
  await actions.checkUpdateResultHandle(undefined, { isUser: true })
  expect(showAlert).toHaveBeenCalledOnce()
})

test('a forced update takes the place of an older one, and is offered once', async () => {
  const url = await published()
  const older: UpdateDownload = {
    status: 'ready',
    release: { ...release(url), tagName: '1.2.9+1' },
    path: '',
  }
  const { actions, install, showCommonDialog, packages } = await open([], {
    overrides: [override(updateDownloadStateProvider, older)],
  })
  showCommonDialog.mockReturnValue(new Promise(() => {}))
  for (const _ of [1, 2]) void actions.checkUpdateResultHandle(release(url, { forced: true }))
  await vi.waitUntil(() => showCommonDialog.mock.lastCall, { timeout: waitTimeoutMs })
  const [view, options] = showCommonDialog.mock.lastCall!
  expect(options).toEqual({ dismissible: false })
  const dialog = view(() => {}) as ReactElement<{ onUpdate: () => Promise<void> }>
  await dialog.props.onUpdate()
  expect(install.mock.calls).toEqual([[expect.stringMatching(/torvane\.apk$/)]])
  expect(await packages()).toEqual([])
  expect(showCommonDialog).toHaveBeenCalledOnce()
})

test.each([
  ['any release', true, false],
  ['a forced release', false, true],
  ['no release', false, false],
])('offers by itself %s; a person wants offers: %s', async (_, autoCheckUpdate, isForced) => {
  const offered = {
    channel: 'stable',
    version: '1.3.0',
    build_number: 9,
    filename: 'torvane.apk',
    sha256,
    download_url: 'https://torvane.test/torvane.apk',
  }
  const service: ReleaseService = {
    checkUpdate: async ({ platform, arch, packageType }) => ({
      release: { ...offered, platform, arch, package_type: packageType },
      force_update: isForced,
    }),
  }
  const { actions, showMessage, showCommonDialog } = await open([null], {
    overrides: [
      override(releaseServiceProvider, service),
      override(packageInfoProvider, { version: '1.2.0', buildNumber: '1' }),
      override(appSettingProvider, { ...AppSettingProps.defaults, autoCheckUpdate }),
    ],
  })
  expect(await actions.autoCheckUpdate()).toBe(autoCheckUpdate || isForced)
  expect(showMessage).toHaveBeenCalledTimes(autoCheckUpdate ? 1 : 0)
  expect(showCommonDialog).toHaveBeenCalledTimes(isForced ? 1 : 0)
})

test('asks nobody for updates that can’t be forced and aren’t wanted', async () => {
  const settings = { ...AppSettingProps.defaults, autoCheckUpdate: false }
  const { state, actions } = await open([], { overrides: [override(appSettingProvider, settings)] })
  const ask = vi.spyOn(state.read(deviceProvider).http, 'request')
  expect(await actions.autoCheckUpdate()).toBe(false)
  expect(ask).not.toHaveBeenCalled()
})

/*
 * Puts together the page around the app list: a frame with search, menu and save button, and
 * inside it either the list with its status bar or a request for permission. On mounting it starts
 * a visit, which discards old edits and loads the apps. All edits go to the unsaved selection;
 * comparing that with the saved one decides whether the save button shows and whether leaving asks
 * first.
 */
import { type ReactNode, useEffect, useLayoutEffect, useState } from 'react'
import { FilledButton } from '../../../kit/controls/button.tsx'
import { DisabledMask } from '../../../kit/controls/disabled-mask.tsx'
import { keepFocusWithin } from '../../../kit/focus/keep-focus-within.ts'
import type { Glyph } from '../../../kit/glyphs/glyph.ts'
import { GlyphIcon } from '../../../kit/glyphs/glyph-icon.tsx'
import { glyphPolyline } from '../../../kit/glyphs/glyph-shapes.ts'
import { Glyphs } from '../../../kit/glyphs/glyphs.ts'
import { whenNothingAnimates } from '../../../kit/motion/when-nothing-animates.ts'
import { PopGuard } from '../../../kit/routes/pop-guard.tsx'
import { useRouteSettled } from '../../../kit/routes/use-route-settled.ts'
import { FloatingFootBar } from '../../../kit/shell/bars/floating-foot-bar.tsx'
import type { IconButtonData } from '../../../kit/shell/bars/icon-button-data.ts'
import { NullStatus } from '../../../kit/status/null-status.tsx'
import { AppGlyphs } from '../../elements/app-glyphs.ts'
import { NullStatusIllustration } from '../../elements/icons/illustrations.ts'
import { dialogsProvider } from '../../elements/messages/dialogs.ts'
import { Scaffold } from '../../elements/pages/scaffold.tsx'
import { AppBarSearchState } from '../../elements/search/state.ts'
import { useContainer, useProvider } from '../../state/container/use-provider.ts'
import { packagesProvider } from '../../state/machine/installed-apps.ts'
import { loadingProvider } from '../../state/view/loading.ts'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { PackageList } from './list.tsx'
import { useAccessMenu } from './menu.ts'
import { accessRowsProvider, accessSettingsProvider, areAllSelectedProvider } from './rows.ts'
import { accessControlStateProvider, isAccessChangedProvider } from './state.ts'
import { AccessStatus } from './status.tsx'
import { accessVisitProvider } from './visit.ts'
import './page.css'

/** The page on which a person chooses the apps that use or bypass the VPN. Changes apply once they are saved. */
export function AccessView() {
  const isEnabled = useProvider(accessSettingsProvider, ({ enable }) => enable)
  const isGranted = useProvider(accessVisitProvider, (visit) => visit.isGranted)
  const hasApps = useProvider(packagesProvider, (packages) => packages.length > 0)
  // Apps that are already known stay on show without the permission, and the status bar mentions
  // the lack. The full request appears only if there is nothing to list.
  const needsPermission = !isGranted && !hasApps
  useVisit()
  return (
    <div className="app-access page-area" ref={keepFocusWithin}>
      <Frame canSelect={isEnabled && !needsPermission}>
        <main className="page-area">
          {needsPermission ? (
            <PermissionStatus />
          ) : (
            <FloatingFootBar bar={<AccessStatus />}>
              <DisabledMask disabled={!isEnabled}>
                <PackageList />
              </DisabledMask>
            </FloatingFootBar>
          )}
        </main>
      </Frame>
    </div>
  )
}

/**
 * Begins the visit at once, but lets the load hold new rows back until the page has come to rest.
 * The promise `arrival` links the two effects.
 */
function useVisit(): void {
  const { notifier } = useContainer()
  const isSettled = useRouteSettled()
  // Kept in state, so that each render sees the same promise, the one that `load` was given.
  const [arrival] = useState(() => Promise.withResolvers<void>())
  // A layout effect runs before the browser paints, so edits and a search left by an earlier visit
  // are dropped before they can be seen. `begin` comes first, since it resets the selection that
  // the visit pins.
  useLayoutEffect(() => {
    const visit = notifier(accessVisitProvider)
    visit.begin()
    void visit.load(arrival.promise)
  }, [notifier, arrival])
  useEffect(() => {
    // Until the first load has ended, the spinner is animated too, and doesn't count.
    const besides = notifier(accessVisitProvider).state.isLoaded ? 0 : 1
    // `resolve` follows the promise it is given, so `load` waits for the settled route and then
    // for the animations. Once it has been called, further calls change nothing.
    if (isSettled) arrival.resolve(whenNothingAnimates({ besides }))
  }, [notifier, arrival, isSettled])
}

/**
 * The children are an element made by `AccessView`, so when only the frame updates, React sees the
 * same element and doesn't render the list again for it.
 */
function Frame({ canSelect, children }: { canSelect: boolean; children: ReactNode }) {
  const texts = useAppLocalizations()
  const { read, notifier } = useContainer()
  const isChanged = useProvider(isAccessChangedProvider)
  const isLoading = useProvider(loadingProvider('access'))
  const menuItems = useAccessMenu()
  const selectAll = useSelectAll()
  // The same actions serve the search bar, so a search can be followed by selecting just its
  // results.
  const actions = canSelect ? [selectAll] : []
  const choice = notifier(accessControlStateProvider)
  // The dialog has three outcomes: true saves and leaves, false leaves without saving, and null,
  // as after Escape, keeps the page open.
  const askToSave = async () => {
    const saves = await read(dialogsProvider).showSaveChanges()
    if (saves) choice.save()
    return saves !== null
  }
  // Offered only while something has changed. Saving makes the selection equal to the saved one,
  // which removes the button and the guard together.
  const save = { glyph: Glyphs.check, tooltip: texts.save, onPressed: () => choice.save() }
  return (
    <PopGuard guard={isChanged ? askToSave : undefined}>
      <Scaffold
        title={texts.appAccessControl}
        isLoading={isLoading}
        searchState={AppBarSearchState((text) => notifier(accessVisitProvider).search(text))}
        searchInBar
        searchActions={actions}
        actions={actions}
        menuItems={menuItems}
        confirmation={isChanged ? save : undefined}
      >
        {children}
      </Scaffold>
    </PopGuard>
  )
}

/**
 * Acts on the rows in view, not on all installed apps. Selected names that are filtered out or not
 * installed stay selected either way.
 */
function useSelectAll(): IconButtonData {
  const texts = useAppLocalizations()
  const { read, notifier } = useContainer()
  const areAllSelected = useProvider(areAllSelectedProvider)
  const hasRows = useProvider(accessRowsProvider, (rows) => rows.length > 0)
  // With 'gone' and 'bank' selected and rows for 'bank' and 'chat', the first press gives 'gone',
  // 'bank', 'chat'. Now all rows are selected, so the next press removes both and leaves 'gone'.
  const toggle = () => {
    const names = read(accessRowsProvider).map(({ packageName }) => packageName)
    notifier(accessControlStateProvider).selectAll(names, !areAllSelected)
  }
  // Without rows `onPressed` is undefined, which disables the button. `areAllSelected` is false
  // then, so it still reads 'Select all'.
  return {
    glyph: areAllSelected ? deselect : Glyphs.selectAll,
    tooltip: areAllSelected ? texts.cancelSelectAll : texts.selectAll,
    onPressed: hasRows ? toggle : undefined,
  }
}

/** The glyph `selectAll`, with a dash in place of the tick. */
const deselect: Glyph = {
  shapes: Glyphs.selectAll.shapes.with(-1, glyphPolyline('line', [8.2, 12], [15.8, 12])),
}

/**
 * Disappears by itself: once the permission is granted, `authorize` loads the apps again, and the
 * new visit state makes the page show the list.
 */
function PermissionStatus() {
  const texts = useAppLocalizations()
  const { notifier } = useContainer()
  return (
    <NullStatus
      illustration={NullStatusIllustration.permission}
      title={texts.installedAppsPermissionRequired}
      message={texts.installedAppsPermissionDesc}
      action={
        <FilledButton
          icon={<GlyphIcon glyph={AppGlyphs.lock} />}
          onClick={() => void notifier(accessVisitProvider).authorize()}
        >
          {texts.authorize}
        </FilledButton>
      }
    />
  )
}

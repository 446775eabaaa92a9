/*
 * Builds the menu of the page from the current settings. Taps on settings go to the unsaved
 * selection, so they take effect on the list at once but reach the stored settings only on saving.
 * The three actions at the end run on the visit instead, which handles their waiting and their
 * failures.
 */
import type { PopupMenuItem } from '../../../kit/popups/popup-menu-item.ts'
import { useContainer, useProvider } from '../../state/container/use-provider.ts'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { accessSettingsProvider } from './rows.ts'
import { accessControlStateProvider } from './state.ts'
import { accessVisitProvider } from './visit.ts'

export function useAccessMenu(): PopupMenuItem[] {
  const texts = useAppLocalizations()
  const { notifier } = useContainer()
  const settings = useProvider(accessSettingsProvider)
  const [choice, visit] = [notifier(accessControlStateProvider), notifier(accessVisitProvider)]

  // Turns one field into a group of exclusive choices. The first item alone carries the section
  // title. With `sort` at 'name', the group has three items: 'none' with the title, 'name'
  // checked, and 'time'.
  const options = <Field extends keyof typeof settings>(
    title: string,
    field: Field,
    labels: [value: (typeof settings)[Field], label: string][],
  ): PopupMenuItem[] =>
    labels.map(([value, label], at) => ({
      label,
      section: at === 0 ? { title } : undefined,
      checked: settings[field] === value,
      onTap: () => choice.change({ [field]: value }),
    }))
  // The label names what is shown, while the field says what is filtered out, hence the negation:
  // `isFilterSystemApp: true` gives an unchecked 'System apps'.
  const source = (label: string, filter: 'isFilterSystemApp' | 'isFilterNonInternetApp') => ({
    label,
    checked: !settings[filter],
    keepOpen: true,
    // Reads the state at the time of the tap, not the rendered `settings`. The menu stays open, so
    // taps can follow each other quickly.
    onTap: () => choice.change({ [filter]: !choice.state[filter] }),
  })
  // Serves both as the subtitle for the current mode and as the labels of the choices.
  const modes = { acceptSelected: texts.whitelistMode, rejectSelected: texts.blacklistMode }

  return [
    ...options(texts.accessControl, 'enable', [
      [true, texts.turnOn],
      [false, texts.turnOff],
    ]),
    {
      label: texts.settings,
      subtitle: modes[settings.mode],
      section: {},
      children: [
        ...options(texts.mode, 'mode', [
          ['acceptSelected', modes.acceptSelected],
          ['rejectSelected', modes.rejectSelected],
        ]),
        ...options(texts.sort, 'sort', [
          ['none', texts.defaultText],
          ['name', texts.name],
          ['time', texts.time],
        ]),
        { ...source(texts.systemApp, 'isFilterSystemApp'), section: { title: texts.source } },
        source(texts.noNetworkApp, 'isFilterNonInternetApp'),
      ],
    },
    {
      label: texts.action,
      children: [
        { label: texts.intelligentSelected, onTap: () => void visit.selectSmartly() },
        { label: texts.clipboardExport, onTap: () => void visit.exportToClipboard() },
        { label: texts.clipboardImport, onTap: () => void visit.importFromClipboard() },
      ],
    },
  ]
}

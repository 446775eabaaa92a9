import { Notifier } from '../../state/container/notifier.ts'
import { derive, provide } from '../../state/container/provide.ts'
import { appSettingProvider } from '../../state/settings.ts'
import { loadAppLocalizations } from '../../texts/app-localizations.ts'
import { resolveLocale } from '../../texts/locales.ts'
import { systemLocalesProvider } from './page-facts.ts'

/** The language in the settings, or else the system's. */
export const appLocaleProvider = derive(({ watch }) =>
  resolveLocale(watch(appSettingProvider).locale, watch(systemLocalesProvider)),
)

/** Loads the texts when the language changes. */
export class LocaleManager extends Notifier<void> {
  protected override build(): void {
    this.listen(appLocaleProvider, (locale) => void loadAppLocalizations(locale))
  }
}

export const localeManagerProvider = provide(LocaleManager)

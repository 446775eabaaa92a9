/*
 * Asks the device for the system's colours when built and puts them into the theme's provider; a
 * failure is only logged.
 */
import { logFailure } from '../../common/log/log.ts'
import { Notifier } from '../../state/container/notifier.ts'
import { provide } from '../../state/container/provide.ts'
import { deviceProvider } from '../../state/machine/device.ts'
import { dynamicColorProvider } from '../../state/view/theme.ts'

/** Reads the system's accent colours once. Until then, the app has its default colours. */
class SystemColors extends Notifier<void> {
  protected override build(): void {
    void this.#ask()
  }

  async #ask(): Promise<void> {
    try {
      const { accent, palette = [] } = await this.read(deviceProvider).system.colors()
      // The notifier may have been disposed of during the wait.
      if (!this.mounted) return
      // A palette with fewer than 13 entries gives no seeds, so both become null. A missing
      // accent, in contrast, keeps the earlier one.
      const [lightSeed = null, darkSeed = null] =
        palette.length < 13 ? [] : [palette[4], palette[8]]
      this.notifier(dynamicColorProvider).update(({ accentColor }) => ({
        accentColor: accent ?? accentColor,
        darkSeed,
        lightSeed,
      }))
    } catch (error) {
      logFailure('Failed to get accent color', error)
    }
  }
}

export const systemColorsProvider = provide(SystemColors)

/*
 * Combines two stored settings into the options sent with each configuration, and follows changes
 * of either.
 */
import type { CoreOptions } from '../../core/bridge/setup-params.ts'
import { derive } from '../../state/container/provide.ts'
import { appSettingProvider, patchClashConfigProvider } from '../../state/settings.ts'

/** The core's options for connections and delay tests. */
export const coreOptionsProvider = derive(({ watch }): CoreOptions => {
  const { checkCertificate, delayTestTimeout } = watch(appSettingProvider)
  // The certificate setting is inverted: with `checkCertificate` on, `skipCertVerify` is false.
  return {
    testUrl: watch(patchClashConfigProvider).testUrl,
    skipCertVerify: !checkCertificate,
    delayTestTimeout,
    mitmCapture: false,
  }
})

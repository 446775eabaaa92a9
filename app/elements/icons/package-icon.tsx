import { type CSSProperties, useEffect, useState } from 'react'
import { compactError } from '../../common/log/compact-error.ts'
import { commonPrint } from '../../common/log/log.ts'
import { appProvider } from '../../state/app-plugin.ts'
import { useProvider } from '../../state/container/use-provider.ts'
import './target-icon.css'

/** The icon of an installed app. Its place stays empty while none is known. */
export function PackageIcon({ packageName, size }: { packageName: string; size: number }) {
  const app = useProvider(appProvider)
  const [loaded, setLoaded] = useState<{ packageName: string; address: string | undefined }>()
  useEffect(() => {
    let isWanted = true
    app?.getPackageIcon(packageName).then(
      (address) => isWanted && setLoaded({ packageName, address }),
      (error: unknown) =>
        commonPrint.log(`Failed to read icon ${packageName}: ${compactError(error)}`),
    )
    return () => {
      isWanted = false
    }
  }, [app, packageName])
  const address =
    loaded?.packageName === packageName ? loaded.address : app?.getCachedPackageIcon(packageName)
  return (
    <span className="target-icon" style={{ '--icon-size': `${size}px` } as CSSProperties}>
      {address && <img src={address} alt="" draggable={false} />}
    </span>
  )
}

/*
 * Shows an app's icon from the address that the packages notifier has cached or loads. The state
 * has three cases: a string is the address, undefined means still loading, and null means that the
 * default icon is shown.
 */
import { useEffect, useState } from 'react'
import { logFailure } from '../../common/log/log.ts'
import { useContainer } from '../../state/container/use-provider.ts'
import { packagesProvider } from '../../state/machine/installed-apps.ts'
import { AppGlyphs } from '../app-glyphs.ts'
import { SimpleIcon } from '../rows/row-icon.tsx'
import { pictureOf } from './picture.ts'
import './target-icon.css'

/** The icon of an installed app, or a default icon if it has none. The space is empty while the icon loads. */
export function PackageIcon({ packageName, size }: { packageName: string; size: number }) {
  // The key remounts `Picture` for another package, so that the former app's address isn't kept in
  // its state.
  return (
    <span className="target-icon" style={{ '--icon-size': `${size}px` }}>
      <Picture key={packageName} packageName={packageName} />
    </span>
  )
}

function Picture({ packageName }: { packageName: string }) {
  const apps = useContainer().notifier(packagesProvider)
  // Reading the cache in the initializer shows a known icon in the first render, before the effect
  // runs.
  const [address, setAddress] = useState<string | undefined | null>(() =>
    apps.getCachedPackageIcon(packageName),
  )
  useEffect(() => {
    apps.getPackageIcon(packageName, pictureOf).then(
      (found) => setAddress(found ?? null),
      (error: unknown) => {
        logFailure(`Failed to read icon ${packageName}`, error, 'info')
        setAddress(null)
      },
    )
  }, [apps, packageName])
  if (address === null) return <SimpleIcon glyph={AppGlyphs.app} />
  // While the address is undefined, nothing is rendered. An address that the browser can't load
  // ends in the default icon too.
  return address && <img src={address} alt="" draggable={false} onError={() => setAddress(null)} />
}

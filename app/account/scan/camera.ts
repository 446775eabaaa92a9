import { logFailure } from '../../common/log/log.ts'
import { Notifier } from '../../state/container/notifier.ts'
import { family, provide } from '../../state/container/provide.ts'

export interface CameraState {
  readonly phase: 'off' | 'starting' | 'running'
  /** Why the camera has failed. */
  readonly error: CameraError | null
  readonly torch: 'on' | 'off' | 'unavailable'
}

export type CameraError = 'permission' | 'unsupported' | 'other'

/** The rear camera, or any other, while the scanner is open. */
class Camera extends Notifier<CameraState> {
  /** The camera's video while it is running. */
  stream: MediaStream | null = null
  #starts = 0

  protected override build(): CameraState {
    this.onDispose(() => this.stop())
    return { phase: 'off', error: null, torch: 'unavailable' }
  }

  /** Starts the camera. It may stay "starting" for ever, since a person needn't answer the permission prompt. */
  async start(): Promise<void> {
    if (this.state.phase !== 'off') return
    const start = ++this.#starts
    this.change({ phase: 'starting' })
    try {
      const stream = await openCamera()
      if (start !== this.#starts) return release(stream)
      this.stream = stream
      const [track] = stream.getVideoTracks()
      track?.addEventListener('ended', () => this.#fail('other'))
      const torch = track && hasTorch(track) ? 'off' : 'unavailable'
      this.state = { phase: 'running', error: null, torch }
    } catch (failure) {
      if (start !== this.#starts) return
      logFailure('Failed to start the scanner', failure)
      this.#fail(errorsByName.get((failure as Error).name) ?? 'other')
    }
  }

  /** Stops the camera. A pending start releases its stream as soon as it gets one. */
  stop(): void {
    this.#starts++
    if (this.stream) release(this.stream)
    this.stream = null
    this.change({ phase: 'off', torch: 'unavailable' })
  }

  async toggleTorch(): Promise<void> {
    const { stream } = this
    const torch = this.state.torch === 'off'
    try {
      const advanced = [{ torch } as MediaTrackConstraintSet]
      await stream?.getVideoTracks()[0]?.applyConstraints({ advanced })
      if (stream && stream === this.stream) this.change({ torch: torch ? 'on' : 'off' })
    } catch (failure) {
      logFailure('Switching the flashlight failed', failure)
    }
  }

  #fail(error: CameraError): void {
    this.stop()
    this.change({ error })
  }
}

function openCamera(): Promise<MediaStream> {
  if (!navigator.mediaDevices) throw new DOMException('No cameras here', 'NotSupportedError')
  const video = { facingMode: 'environment', width: 1280, height: 720 }
  return navigator.mediaDevices.getUserMedia({ video })
}

const errorsByName = new Map<string, CameraError>([
  ['NotAllowedError', 'permission'],
  ['NotFoundError', 'unsupported'],
  ['NotSupportedError', 'unsupported'],
])

function hasTorch(track: MediaStreamTrack): boolean {
  // Some browsers don't report `torch`, and some report a list of its possible values.
  const { torch } = (track.getCapabilities?.() ?? {}) as { torch?: boolean | boolean[] }
  return [torch].flat().includes(true)
}

function release(stream: MediaStream): void {
  for (const track of stream.getTracks()) track.stop()
}

/** The camera of one opening of the page, by the id of its route. */
export const cameraProvider = family((_page: number) => provide(Camera, { keepAlive: false }))

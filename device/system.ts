/** Facts of the running process and the places where the app may keep files. */
export interface System {
  directories(): Promise<Directories>
  /** The options of the command line, without the program itself. */
  commandLine(): Promise<string[]>
  /** The platform and its processor: "android_arm64", "linux_x64". */
  abi(): Promise<string>
  packageInfo(): Promise<PackageInfo>
  deviceFacts(): Promise<DeviceFacts>
  /** How the app last ended; undefined when that is unknown, as after a crash. */
  lastExit(): Promise<LastExit | undefined>
  /** The system's accent colour and palette, where it has them. */
  colors(): Promise<SystemColors>
  /** 16 bytes that obscure stored passwords. With another mask, earlier passwords can't be read. */
  passwordMask(): Promise<Uint8Array>
  /** Closes the app: the host ends, and the page's connection with it. */
  exit(): Promise<void>
}

export interface Directories {
  data: string
  temporary: string
  /** Missing where the machine has no download folder. */
  downloads?: string
  /** The file behind the preferences. */
  preferencesFile: string
}

/** The installed app. */
export interface PackageInfo {
  /** "1.2.0" */
  version: string
  buildNumber: string
}

export interface DeviceFacts {
  /** The level of Android's interfaces; 0 on any other system. */
  sdkLevel: number
  /** Whether the app is on a television, where a person has a remote control only. */
  isTelevision: boolean
  /** Empty where that is unknown. */
  manufacturer: string
  /** The model, or the machine's name where that is unknown. */
  model: string
  /** "Android 15" */
  systemVersion: string
}

export interface LastExit {
  /** Android's number for the reason; 10 when the person left. */
  reason: number
  /** Milliseconds since the epoch. */
  timestamp: number
}

/** Each colour is a 32-bit ARGB number. */
export interface SystemColors {
  accent?: number
  /** The palette that Android derives from the wallpaper. */
  palette?: number[]
}

/** Facts of the running process and the places where the app may keep files. */
export interface System {
  directories(): Promise<Directories>
  /** The options of the command line, without the program itself. */
  commandLine(): Promise<string[]>
  processId(): Promise<number>
  /** The platform and its processor: "android_arm64", "linux_x64". */
  abi(): Promise<string>
  /** A file that came with the app. */
  asset(name: string): Promise<Uint8Array>
  /** 16 bytes that hide stored passwords from a glance. Under other ones, those stored before can't be read. */
  passwordMask(): Promise<Uint8Array>
  /** Closes the app: the host ends, and the page's connection with it. */
  exit(): Promise<void>
}

export interface Directories {
  data: string
  temporary: string
  /** Missing where the machine has no such place. */
  downloads?: string
  /** The file behind the preferences. */
  preferencesFile: string
}

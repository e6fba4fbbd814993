/** Texts that stay on this device from one start of the program to the next. */
export interface DeviceStorage {
  /** Null when nothing is stored or can be read. */
  read(key: string): string | null;
  /** Does nothing where nothing can be stored. */
  write(key: string, text: string): void;
}

/** Outside a page there is none; a page may refuse it. */
const pageStorage = (): Storage | undefined => ("document" in globalThis ? localStorage : undefined);

export const deviceStorage: DeviceStorage & { remove(key: string): void } = {
  read(key) {
    try {
      return pageStorage()?.getItem(key) ?? null;
    } catch {
      return null;
    }
  },
  write(key, text) {
    try {
      pageStorage()?.setItem(key, text);
    } catch {
      // The setting then holds until the window closes.
    }
  },
  remove(key) {
    try {
      pageStorage()?.removeItem(key);
    } catch {
      // As above.
    }
  },
};

type Listener = () => void;

/**
 * The library looks at the clock whenever it takes up another piece of its work, such as a face, be it reading, checking
 * or meshing. That is all one hears from a call that is still going on.
 */
class WorkSigns {
  listener: Listener | undefined;

  /** Listens to a library that is about to start with these functions. */
  watch(imports: WebAssembly.Imports): void {
    for (const namespace of Object.values(imports)) {
      for (const [key, tellTime] of Object.entries(namespace)) {
        if (typeof tellTime !== "function" || !/^\(\)\s*=>\s*Date\.now\(\)$/u.test(String(tellTime))) continue;
        namespace[key] = (): unknown => {
          this.listener?.();
          return tellTime();
        };
      }
    }
  }
}

/** One for the thread, which has one library. */
export const workSigns = new WorkSigns();

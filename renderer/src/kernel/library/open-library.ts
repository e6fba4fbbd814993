/*
 * Starts the library with the caller's way of compiling it, applies the repairs to the running
 * instance, and returns it wrapped for tracking. The hook given to the library watches the
 * imports, keeps the instance and passes it on; once the start is over, the instance's table and
 * memory serve the repairs. Coordinate reading comes last, since it works on the tracked library.
 */
import init from "replicad-opencascadejs";

import type { Oc } from "./oc.ts";
import { readCoordinates } from "./quick-coordinates.ts";
import { countWork } from "./repairs/count-work.ts";
import { libraryInternals } from "./repairs/library-internals.ts";
import {
  emptyBeforeDeletion,
  mendDestructors,
  watchClasses,
  type RegisteredClass,
} from "./repairs/mend-destructors.ts";
import { mendFillets } from "./repairs/mend-fillets.ts";
import { mendLists } from "./repairs/mend-lists.ts";
import { mendReserves } from "./repairs/mend-reserves.ts";
import { LibraryStack } from "./repairs/mend-stack.ts";
import { trackLibraryObjects } from "./track-objects.ts";
import { workSigns } from "./work-signs.ts";

/** Starts the CAD library; the caller compiles it, from a download or from a file. */
export async function openLibrary(
  instantiate: (imports: WebAssembly.Imports) => Promise<WebAssembly.Instance>,
): Promise<Oc> {
  let classes: readonly RegisteredClass[] = [];
  let instance: WebAssembly.Instance | undefined;
  const stack = new LibraryStack();
  const library = await new Promise<Oc>((resolve, reject) => {
    const options = {
      print() {},
      async instantiateWasm(imports: WebAssembly.Imports, receive: (instance: WebAssembly.Instance) => void) {
        // An instance is bound to its imports when it is made, so both watchers get them before
        // that.
        classes = watchClasses(imports);
        workSigns.watch(imports);
        try {
          // Kept as it came, for the repairs below; the library receives what the stack's observer
          // returns.
          instance = await instantiate(imports);
          receive(stack.observe(instance));
        } catch (error) {
          // The library itself would wait for ever.
          reject(error);
        }
      },
    };
    init(options).then(resolve, reject);
  });
  // Without an exported table and memory these repairs are left out, and the library starts all
  // the same.
  const internals = instance && libraryInternals(instance);
  if (internals) {
    mendDestructors(internals, classes);
    mendLists(internals);
    mendFillets(internals);
    countWork(internals);
    mendReserves(internals);
  }
  emptyBeforeDeletion(library);
  stack.findBottom(library);
  const tracked = trackLibraryObjects(library, stack.empty);
  readCoordinates(tracked);
  return tracked;
}

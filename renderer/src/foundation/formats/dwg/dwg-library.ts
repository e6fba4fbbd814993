import type * as Library from "@node-projects/acad-ts";

import { guardReader } from "./guard-reader.ts";

let loading: Promise<typeof Library> | undefined;

/** Large, and needed by few: it is fetched on first use. */
export const loadDxfDwgLibrary = (): Promise<typeof Library> =>
  (loading ??= import("@node-projects/acad-ts").then((library) => {
    guardReader(library);
    return library;
  }));

import type { KernelCapabilities } from "./kernel-status.ts";
import type { Oc } from "./oc.ts";

/** IGES is the complete library's, and counts as there before that has loaded. */
export const probeFormatCapabilities = (oc: Oc, hasFullLibrary: boolean): KernelCapabilities => ({
  stepRead: "STEPControl_Reader" in oc,
  stepWrite: "STEPControl_Writer" in oc,
  stepXcafWrite: "STEPCAFControl_Writer" in oc,
  // Parts, names, colours and places are found in the file's text instead.
  stepXcafRead: false,
  igesRead: hasFullLibrary,
  igesWrite: hasFullLibrary,
});

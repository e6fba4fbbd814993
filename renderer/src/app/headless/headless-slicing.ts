/*
 * Gives a client without a window access to OrcaSlicer, or null when no path to it is named. The
 * slicing object comes from a remembered factory, and the methods returned here all work on that
 * one object.
 */
import { tmpdir } from "node:os";
import { resolve } from "node:path";

import { answerBambuLink, answerPresets, answerSlice, userPresetFolders } from "#desktop/slicers/orca/orca-answers.ts";
import { OrcaSlicing } from "#desktop/slicers/orca/orca-slicing.ts";
import { rememberLast } from "#foundation/basics/values/remember-last.ts";
import type { SlicingOptions } from "#interface/agent-api/session/session-host.ts";
import type { OrcaAccess } from "#interface/host/slicer-bridge.ts";

import { withChildProcesses } from "./child-processes.ts";

const slicingWith = rememberLast(
  (orcaPath: string, ...extra: string[]) => new OrcaSlicing(orcaPath, { ...userPresetFolders(), extra }, tmpdir()),
);

/** The OrcaSlicer that the client or the environment names. Links to Bambu Connect are answered, not opened. */
export function headlessSlicing({ orcaPath, profiles = [] }: SlicingOptions): OrcaAccess | null {
  // An empty path from the client still counts as given: it hides the environment's and leads to
  // null.
  const named = orcaPath ?? process.env["VOVAROVAD_ORCA"];
  if (!named) return null;
  // The folders go in as separate strings, which compare by value, while an array would be a new
  // one at each call.
  const orca = slicingWith(resolve(named), ...profiles.map((folder) => resolve(folder)));
  return {
    async status() {
      const reason = orca.problem();
      return { available: reason === null, path: reason === null ? orca.orcaPath : null, reason };
    },
    presets: async (printer) => answerPresets(orca, printer),
    slice: (bytes, projectName, choice) => withChildProcesses(() => answerSlice(orca, bytes, projectName, choice)),
    bambuConnect: (sliceId) => answerBambuLink(orca, sliceId),
  };
}

import { prepareSketchProfiles, readySketchProfiles } from "#foundation/model/profiles/sketch-profiles.ts";
import type { Sketch } from "#foundation/model/sketch/sketch.ts";
import { createStore } from "#store/observable.ts";

import { withKeptIds } from "./finished-step.ts";
import type { SketchSession } from "./sketch-session.ts";

/**
 * The last state of the open sketch whose regions are known. Those of a large drawing take half a second to find, in
 * which the user goes on drawing.
 */
export const foundRegionsStore = createStore<{ readonly sketch: Sketch | null }>(() => ({ sketch: null }));

/**
 * Finds them for a sketch as it is drawn and as it will be stored. Answers whether they had to be looked for, and were
 * found before nobody wanted them any more.
 */
export async function findRegions(session: SketchSession, isWanted: () => boolean = () => true): Promise<boolean> {
  const wasSlow = await findRegionsOf([session.sketch, session.baseline], isWanted);
  if (isWanted()) await findRegionsOf([withKeptIds(session)], isWanted);
  return wasSlow && isWanted();
}

async function findRegionsOf(sketches: readonly Sketch[], isWanted: () => boolean): Promise<boolean> {
  if (sketches.every(readySketchProfiles)) return false;
  for (const sketch of sketches) {
    // oxlint-disable-next-line no-await-in-loop -- two at once would only take turns
    await prepareSketchProfiles(sketch, isWanted);
  }
  return sketches.every(readySketchProfiles);
}

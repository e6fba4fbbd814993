import { regionKeyEntities } from "#foundation/model/profiles/region-keys.ts";
import { boundaryIds } from "#foundation/model/profiles/sketch-profile.ts";
import { readySketchProfiles } from "#foundation/model/profiles/sketch-profiles.ts";
import type { Sketch } from "#foundation/model/sketch/sketch.ts";
import { sketchIndex } from "#foundation/sketch-edit/sketch-index.ts";
import { stepStrings, stepUses } from "#interface/shell-ui/history/step-dependencies.ts";
import { documentStore } from "#store/document/document-store.ts";

import type { SketchSession } from "./sketch-session.ts";

/** They take whole regions, whichever way the lines around these were drawn. */
const SWEPT_KINDS: ReadonlySet<string> = new Set(["extrude", "revolve"]);

/** Whether nothing outside the open sketch depends on which end of the line is the first. */
export function mayTurnLine({ sketch, baseline, featureId }: SketchSession, lineId: string): boolean {
  if (!sketchIndex(baseline).entities.has(lineId)) return true;
  const { features, assemblyDocument } = documentStore.getState();
  const users = features.filter((step) => stepUses(step, { id: featureId }));
  const isAxis = assemblyDocument.assembly.joints.some(
    ({ axis }) => axis?.kind === "sketchLine" && axis.featureId === featureId && axis.entityId === lineId,
  );
  if (isAxis || users.some((step) => !SWEPT_KINDS.has(step.kind) || stepStrings(step).includes(lineId))) return false;
  return users.length === 0 || [baseline, sketch].every((drawn) => isWholeSide(drawn, lineId));
}

/** The regions on the two sides of a divided line, and the faces along its pieces, are told apart by its direction. */
function isWholeSide(sketch: Sketch, lineId: string): boolean {
  const regions = readySketchProfiles(sketch);
  return (
    regions?.every(
      (region) =>
        !(region.key.includes("@") && regionKeyEntities(region.key).includes(lineId)) &&
        boundaryIds(region).filter((id) => id === lineId).length < 2,
    ) ?? false
  );
}

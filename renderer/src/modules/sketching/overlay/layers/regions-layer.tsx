/*
 * Fills the closed regions of a sketch. Small sketches get theirs from the solved and the drawn
 * sketch together; large ones use profiles that are ready or were found last. The regions are then
 * grouped like curves, and each group becomes one memoized path.
 */
import { memo, type ReactNode } from "react";

import { boxesOverlap } from "#foundation/geometry/curves/boxes-overlap.ts";
import { polygonBox, regionPolygon } from "#foundation/model/profiles/loop-polygon.ts";
import type { ProfileLoop, SketchProfile } from "#foundation/model/profiles/sketch-profile.ts";
import { readySketchProfiles, sketchProfiles } from "#foundation/model/profiles/sketch-profiles.ts";
import { EMPTY_SKETCH, type Sketch } from "#foundation/model/sketch/sketch.ts";
import { useSelected } from "#store/use-selected.ts";

import { foundRegionsStore } from "../../session/found-regions.ts";
import { drawnRegions } from "../drawn-regions.ts";
import { groupsToDraw, hasSameMembers, isLargeSketch, seenBox } from "../large-sketches.ts";
import type { PlaneView } from "../plane-view.ts";
import { sampleForView, screenPath } from "../screen-path.ts";

import type { LayerProps } from "./layer-props.ts";

interface RegionProps {
  readonly members: readonly SketchProfile[];
  readonly view: PlaneView;
}

/** Regions never overlap, so that many can be one path. */
const Regions = memo(function Regions({ members, view }: RegionProps): ReactNode {
  return <path className="kor-sketch-region" d={members.map((region) => outlinePath(region, view)).join("")} />;
}, hasSameMembers);

/** Empty where a part of the region isn't seen. */
function outlinePath({ outer, holes }: SketchProfile, view: PlaneView): string {
  // Null when the view reaches the horizon; then every loop counts as seen.
  const seen = seenBox(view);
  const isSeen = (loop: ProfileLoop): boolean => !seen || boxesOverlap(polygonBox(regionPolygon(loop)), seen, 0);
  if (!isSeen(outer)) return "";
  // The first sample of a piece repeats the last one of the piece before, so it is dropped. The
  // loop is closed, so the very first point comes back as the last.
  const loops = [outer, ...holes.filter(isSeen)].map(({ pieces }) =>
    screenPath(
      view,
      pieces.flatMap(({ curve }) => sampleForView(view, curve).slice(1)),
      true,
    ),
  );
  // One loop that can't be drawn drops the whole region, since a missing hole would be tinted as
  // if it were solid. Holes outside the view were filtered out before and don't count.
  return loops.includes("") ? "" : loops.join("");
}

interface RegionsProps extends Omit<LayerProps, "stateOf"> {
  /** As it was before the drag. */
  readonly solved: Sketch;
}

/** Tints what is closed, so that a gap in an outline shows at once. */
export const RegionsLayer = memo(function RegionsLayer({ solved, sketch, view }: RegionsProps): ReactNode {
  const found = useSelected(foundRegionsStore, (state) => state.sketch);
  // While the profiles of a large sketch aren't ready, the regions found last stay on show, or
  // none at all. This avoids a long search during rendering.
  const shown = readySketchProfiles(solved) ? solved : (found ?? EMPTY_SKETCH);
  const regions = isLargeSketch(solved) ? sketchProfiles(shown) : drawnRegions(solved, sketch);
  return groupsToDraw(regions, ({ key }) => key, solved).map(({ key, members }) => (
    <Regions key={key} members={members} view={view} />
  ));
});

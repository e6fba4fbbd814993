import { memo, type ReactNode } from "react";

import type { SketchProfile } from "#foundation/model/profiles/sketch-profile.ts";
import type { Sketch } from "#foundation/model/sketch/sketch.ts";

import { drawnRegions } from "../drawn-regions.ts";
import type { PlaneView } from "../plane-view.ts";
import { sampleForView, screenPath } from "../screen-path.ts";

import type { LayerProps } from "./layer-props.ts";

const Region = memo(function Region({
  region,
  view,
}: {
  readonly region: SketchProfile;
  readonly view: PlaneView;
}): ReactNode {
  const loops = [region.outer, ...region.holes].map(({ pieces }) =>
    screenPath(
      view,
      pieces.flatMap(({ curve }) => sampleForView(view, curve).slice(1)),
      true,
    ),
  );
  return !loops.includes("") && <path className="kor-sketch-region" d={loops.join("")} />;
});

interface RegionsProps extends Omit<LayerProps, "stateOf"> {
  /** As it was before the drag. */
  readonly solved: Sketch;
}

/** Tints what is closed, so that a gap in an outline shows at once. */
export const RegionsLayer = memo(function RegionsLayer({ solved, sketch, view }: RegionsProps): ReactNode {
  return drawnRegions(solved, sketch).map((region) => <Region key={region.key} region={region} view={view} />);
});

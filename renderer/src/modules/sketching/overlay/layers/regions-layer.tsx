import { memo, type ReactNode } from "react";

import type { ProfileLoop } from "#foundation/model/profiles/sketch-profile.ts";
import { sketchProfiles } from "#foundation/model/profiles/sketch-profiles.ts";

import { sampleForView, screenPath } from "../screen-path.ts";

import type { LayerProps } from "./layer-props.ts";

/** Tints what is closed, so that a gap in an outline shows at once. */
export const RegionsLayer = memo(function RegionsLayer({ sketch, view }: Omit<LayerProps, "stateOf">): ReactNode {
  const pathOf = ({ pieces }: ProfileLoop): string =>
    screenPath(
      view,
      pieces.flatMap(({ curve }) => sampleForView(view, curve).slice(1)),
      true,
    );
  return sketchProfiles(sketch).map(({ key, outer, holes }) => {
    const loops = [outer, ...holes].map(pathOf);
    return !loops.includes("") && <path key={key} className="kor-sketch-region" d={loops.join("")} />;
  });
});

/*
 * Measures each component of the assembly by its bodies, then filters by name, volume and place.
 * The centre of the joint bounds is the position, and the sum of the bodies' volumes is the
 * volume.
 */
import { boundsCentre, visibleBodiesBounds } from "#foundation/model/evaluation/visible-bounds.ts";

import { componentBodies } from "./component-bodies.ts";
import { isAtPlace, isCalled, isInRange } from "./match-filters.ts";
import type { Match } from "./match.ts";
import type { QueriedModel } from "./queried-model.ts";
import type { QueryFilters } from "./query-spec.ts";

export function matchComponents(where: QueryFilters, model: QueriedModel): readonly Match[] {
  const bodiesOf = componentBodies(model);
  return model.assembly.components.flatMap((component): readonly Match[] => {
    const bodies = bodiesOf(component);
    // Without bounds there is no position to compare or report, so a component such as an empty
    // one drops out.
    const bounds = visibleBodiesBounds(bodies, [], null);
    if (!bounds) return [];
    const position = boundsCentre(bounds);
    const volume = bodies.reduce((sum, body) => sum + body.volume, 0);
    const isMatch =
      isCalled(component.name, where.name) && isInRange(volume, where.volume) && isAtPlace(position, where);
    return isMatch ? [{ kind: "component", component, bodyIds: bodies.map(({ id }) => id), volume, position }] : [];
  });
}

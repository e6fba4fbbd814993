/*
 * Looks up which bodies make up a part of the scene and the boxes around bodies, with an empty
 * list where there are none.
 */
import type { Box3 } from "#foundation/geometry/box3.ts";

import { findBody } from "../evaluation/find-topology.ts";

import type { ComponentRef } from "./assembly-document.ts";
import type { AssemblyScene } from "./assembly-scene.ts";
import type { RestGeometry } from "./axes/resolve-axis.ts";
import { componentRefKey } from "./component-ref.ts";

export const partBodyIds = ({ membership }: AssemblyScene, part: ComponentRef): readonly string[] =>
  membership.bodies.get(componentRefKey(part)) ?? [];

/** Of those that are evaluated, at rest. */
export const bodyBoxes = (geometry: Pick<RestGeometry, "bodies">, bodyIds: readonly string[]): readonly Box3[] =>
  bodyIds.flatMap((id): Box3[] => {
    const body = findBody(geometry, id);
    // An id without a body adds nothing, so the boxes may be fewer than the ids and must not be
    // matched by index.
    return body ? [[body.min, body.max]] : [];
  });

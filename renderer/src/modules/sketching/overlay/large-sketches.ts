import type { Box2 } from "#foundation/basics/math/vec2.ts";
import { groupBy } from "#foundation/basics/values/lists-by-key.ts";
import { boxesOverlap } from "#foundation/geometry/curves/boxes-overlap.ts";
import { curveBounds } from "#foundation/geometry/curves/curve-measures.ts";
import type { Curve2D } from "#foundation/geometry/curves/curve.ts";
import { polygonBox } from "#foundation/model/profiles/loop-polygon.ts";
import type { SketchCurve } from "#foundation/model/sketch/entity-curves.ts";
import type { Sketch } from "#foundation/model/sketch/sketch.ts";

import type { PlaneView } from "./plane-view.ts";

/** Beyond this an element for each curve would hold the window with every change of its style. */
const MOST_SINGLE_ENTITIES = 2000;
const GROUPS = 64;

export const isLargeSketch = ({ entities }: Pick<Sketch, "entities">): boolean =>
  entities.length > MOST_SINGLE_ENTITIES;

/** What one element draws. */
export interface DrawnGroup<Item> {
  readonly key: string;
  readonly members: readonly Item[];
}

/**
 * Each item alone, or those of a large sketch in groups. An item stays in its group whatever happens to others, so that an
 * edit has only few groups drawn anew.
 */
export function groupsToDraw<Item>(
  items: readonly Item[],
  keyOf: (item: Item) => string,
  sketch: Sketch,
  looksOf: (item: Item) => string = () => "",
): readonly DrawnGroup<Item>[] {
  if (!isLargeSketch(sketch)) return items.map((item) => ({ key: keyOf(item), members: [item] }));
  const groups = groupBy(items, (item) => `${groupNumber(keyOf(item))} ${looksOf(item)}`);
  return Array.from(groups, ([key, members]) => ({ key, members }));
}

function groupNumber(key: string): number {
  let number = 0;
  for (let at = 0; at < key.length; at++) number = (31 * number + key.charCodeAt(at)) % 65_521;
  return number % GROUPS;
}

/** The part of the plane that is in view, with a margin for thick lines; null where the view reaches the horizon. */
export function seenBox(view: PlaneView): Box2 | null {
  const [left, top, right, bottom] = [-MARGIN_PX, -MARGIN_PX, view.width + MARGIN_PX, view.height + MARGIN_PX];
  const corners = [
    view.toPlane([left, top]),
    view.toPlane([right, top]),
    view.toPlane([right, bottom]),
    view.toPlane([left, bottom]),
  ];
  return corners.every((corner) => corner !== null) ? polygonBox(corners) : null;
}

const MARGIN_PX = 10;
const bounds = new WeakMap<Curve2D, Box2>();

/** Of a large drawing mostly a small part is seen while it is edited. */
export function curvesInView(curves: readonly SketchCurve[], view: PlaneView): readonly SketchCurve[] {
  const seen = seenBox(view);
  if (!seen) return curves;
  return curves.filter(({ curve }) => {
    const box = bounds.get(curve) ?? curveBounds(curve);
    bounds.set(curve, box);
    return boxesOverlap(box, seen, 0);
  });
}

interface GroupProps {
  readonly members: readonly unknown[];
  readonly view: PlaneView;
  readonly state?: string;
}

/** For `memo`: lists of the same items are alike. */
export const hasSameMembers = (before: GroupProps, now: GroupProps): boolean =>
  before.view === now.view &&
  before.state === now.state &&
  before.members.length === now.members.length &&
  before.members.every((member, place) => member === now.members[place]);

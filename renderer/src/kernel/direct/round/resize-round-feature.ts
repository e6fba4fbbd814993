import type { BodyEdit } from "../body-edit.ts";

import { detectRoundFeature, type ProfilePoint, type RoundSegment } from "./detect-round-feature.ts";
import { makeAgain, takeAway } from "./move-round-feature.ts";

/**
 * Gives the hole or boss whose cylinder this is another radius there, by making it anew: that ends well also where the
 * body is bent in all directions. False where the face is no such cylinder, or meets others of the hole than flat floors.
 */
export async function resizeRoundFeature(edit: BodyEdit, index: number, distance: number): Promise<boolean> {
  const feature = detectRoundFeature(edit, index);
  if (!feature) return false;
  const position = feature.segments.findIndex(({ faces }) => faces.includes(index));
  const wall = feature.segments[position];
  const beside = [feature.segments[position - 1], feature.segments[position + 1]];
  if (wall?.surface !== "cylinder" || beside.some((segment) => segment && segment.surface !== "plane")) return false;
  const grown = (end: ProfilePoint): ProfilePoint => ({
    ...end,
    radius: end.radius + (feature.convex ? distance : -distance),
  });
  const segments = feature.segments.map((segment, at): RoundSegment => {
    if (at === position - 1) return { ...segment, to: grown(segment.to) };
    if (at === position + 1) return { ...segment, from: grown(segment.from) };
    return at === position ? { ...segment, from: grown(segment.from), to: grown(segment.to) } : segment;
  });
  const isLarger = feature.convex === distance > 0;
  const faces = feature.segments.flatMap((segment) => segment.faces);
  if (!isLarger && !(await takeAway(edit, feature, faces))) return false;
  makeAgain(edit, { ...feature, segments }, feature.axis);
  return edit.context.isSolidValid(edit.body.shape);
}

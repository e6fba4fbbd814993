/*
 * Turns refs into one finished measurement. Each ref is first resolved against the context, then
 * the number of items picks the path: one is measured alone, two as a pair with their sums added,
 * three or more by their sums and, for solids, a common box. Problems come back as a measurement
 * with a note and no values, so callers must look at `note` as well as at null.
 */
import { countsText } from "#foundation/basics/text/count-text.ts";
import { boxAround } from "#foundation/geometry/box3.ts";

import type { MeasureRef } from "./measure-ref.ts";
import { isSolidItem, measuredItem, type MeasuredItem } from "./measured-item.ts";
import type { MeasureContext, Measurement } from "./measurement.ts";
import { measureBox, measureOne } from "./one-item.ts";
import { measurePair } from "./pair.ts";
import { sumValues } from "./sums.ts";
import { secondary } from "./values.ts";

const noted = (subject: string, note: string): Measurement => ({
  title: "Measurement",
  subject,
  values: [],
  graphics: [],
  note,
});

/** The one source of the numbers of the panel, the API and the checks. Null without anything to measure. */
export function buildMeasurement(refs: readonly MeasureRef[], context: MeasureContext): Measurement | null {
  const items = refs.flatMap((ref) => measuredItem(ref, context) ?? []);
  // `flatMap` drops refs that resolve to null, so a shorter list means something is gone. The rest
  // is not measured alone, since a pair with one item missing would otherwise pass for a single
  // item.
  if (items.length < refs.length) return noted("", "A referenced item no longer exists.");
  const [a, b, third] = items;
  if (!a) return null;
  if (!b) return { ...measureOne(a), subject: a.name };
  if (third) return measureSeveral(items);
  const pair = measurePair(a, b, context);
  // A pair that is pending or has nothing between it shows no sums; otherwise they follow as
  // details below the distance or angle.
  const sums = pair.pending || pair.note !== undefined ? [] : sumValues(items).map(secondary);
  return { ...pair, subject: `${a.name} → ${b.name}`, values: [...pair.values, ...sums] };
}

function measureSeveral(items: readonly MeasuredItem[]): Measurement {
  const sums = sumValues(items);
  if (items.every(isSolidItem)) {
    // The corners of all solids together give one enclosing box, so its sizes include the gaps
    // between them. Bars from x = 0 to 10 and from 20 to 30 give a width of 30.
    const { values, graphics } = measureBox(boxAround(items.flatMap(({ body }) => [body.min, body.max])));
    const subject = items.map(({ name }) => name).join(", ");
    return { title: `${items.length} bodies`, subject, values: [...values, ...sums], graphics };
  }
  const title = `${items.length} items`;
  if (sums.length === 0) return noted(title, "Select one or two items, or several edges, faces or bodies to sum them.");
  // Takes several kinds so that bodies and meshes are counted together as bodies.
  const count = (...kinds: readonly MeasuredItem["kind"][]) => items.filter(({ kind }) => kinds.includes(kind)).length;
  const subject = countsText([
    [count("edge"), "edge"],
    [count("face"), "face"],
    [count("body", "mesh"), "body", "bodies"],
    [count("point"), "point"],
  ]);
  return { title, subject, values: sums, graphics: [] };
}

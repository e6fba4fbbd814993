/*
 * Keeps mirror images in step with a pattern whose count has changed. For each mirror axis it
 * looks for sources whose former copies were all mirrored, adds images for the new copies and
 * stores the ids of images whose originals are gone. The caller must delete the images answered
 * here. Stored ids are used again when a copy returns, so a round trip in the count gives the same
 * ids.
 */
import { copiedEntities } from "#foundation/model/profiles/succession/copied-parts.ts";
import { mirroredEntities, type MirrorImages } from "#foundation/model/profiles/succession/mirrored-entities.ts";
import { recountedCopies, repeatedCopies } from "#foundation/model/profiles/succession/recounted-patterns.ts";
import { entityPointIds } from "#foundation/model/sketch/entities.ts";
import type { Sketch } from "#foundation/model/sketch/sketch.ts";

import type { SketchComposer } from "../composer.ts";
import { lineEndpoints } from "../dimensions/dimension-ends.ts";

import { addCurveCopy, curveOnImages } from "./copy-entity.ts";
import { mirrorPoint } from "./mirror.ts";

/**
 * After a pattern has got another count: where all its copies were mirrored, the new ones are, too. Answers the images of
 * those that are gone, which the pattern remembers: copies that come back get them again, and steps on them work.
 */
export function followMirrors(previous: Sketch, composer: SketchComposer, patternId: string): readonly string[] {
  // Goes axis by axis, reading the composer's data anew each time, so images added for one axis
  // are there for the next.
  return [...mirroredEntities(previous)].flatMap(([axis, images]) => {
    // With the images in the lines before, which can have been mirrored again.
    const whole = changedCopies(previous, composer.data).filter(({ source, former }) =>
      [source, ...former].every((id = "") => images.has(id)),
    );
    // With former copies c2 and c3 and only c2 present, c3 is gone; the other way round, c3 would
    // be added.
    const gone = whole.flatMap(({ former, present }) =>
      former.flatMap((id = "") => (present.includes(id) ? [] : [{ id, image: images.get(id) ?? "" }])),
    );
    const added = whole.flatMap(({ former, present }) => present.filter((id) => !former.includes(id)));
    addImages(composer, axis, images, new Set(added));
    const pattern = composer.patterns.get(patternId);
    if (pattern && gone.length > 0) {
      const earlier = Object.fromEntries(gone.map(({ id, image }) => [imageKey(id, axis), image]));
      // Merged, so ids remembered from former changes and other axes stay.
      composer.patterns.set({ ...pattern, earlier: { ...pattern.earlier, ...earlier } });
    }
    return gone.map(({ image }) => image);
  });
}

/**
 * Lists the former and present copies for each source, both in patterns that were recounted and in
 * those that repeat them. A source without copies now gets an empty list.
 */
function changedCopies(previous: Sketch, edited: Sketch) {
  const recounted = recountedCopies(previous, edited, copiedEntities);
  const repeated = repeatedCopies(recounted, previous, edited, copiedEntities);
  return [...recounted, ...repeated].flatMap(({ before, now }) =>
    [...before].map(([source, former]) => ({ source, former, present: now.get(source) ?? [] })),
  );
}

/**
 * The axis is part of the key because one entity can be mirrored in several lines.
 */
const imageKey = (id: string, axis: string): string => `mirrored ${id} ${axis}`;

function addImages(
  composer: SketchComposer,
  axis: string,
  known: MirrorImages,
  added: ReadonlySet<string | undefined>,
): void {
  const line = lineEndpoints(composer.entities.byId, axis);
  if (!line) return;
  // A copy of its own, since the images of new points are added for the curves below.
  const images = new Map(known);
  const earlierId = (id: string): string | undefined => {
    const key = imageKey(id, axis);
    const earlier = composer.patterns.items.flatMap((pattern) => pattern.earlier?.[key] ?? []);
    // An id already in use again is passed over; without a free one a new id is made.
    return earlier.find((image) => !composer.entities.get(image));
  };
  // Filtered into a list of its own before anything is added, so the loops don't run over the new
  // images.
  const entities = composer.entities.items.filter(({ id }) => added.has(id));
  // Points come first, as a curve can only be mirrored once all its points have images.
  for (const entity of entities) {
    if (entity.kind !== "point") continue;
    const { id } = entity;
    const [x, y] = mirrorPoint([entity.x, entity.y], ...line);
    const image = composer.add({ id: earlierId(id) ?? composer.id("p"), kind: "point", x, y });
    composer.constrain("symmetric", [id, image, axis]);
    images.set(id, image);
  }
  for (const entity of entities) {
    if (entity.kind === "point" || entity.kind === "text") continue;
    // The last argument swaps the ends of arcs, because mirroring reverses their direction.
    const image = entityPointIds(entity).every((id) => images.has(id)) && curveOnImages(entity, images, true);
    // When `earlierId` finds nothing, the undefined lets `addCurveCopy` make a new id by its
    // default.
    if (image) addCurveCopy(composer, entity, image, earlierId(entity.id));
  }
}

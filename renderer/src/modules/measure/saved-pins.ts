/*
 * Keeps pinned measurements in the view state of a project file. Saving and loading both pass
 * references through parseMeasureRef, so a file gets just the fields that loading reads. Loading
 * replaces the pins of measureStore and clears its points; the subscription reports a change only
 * when the pins array is another one.
 */
import { fieldsOf } from "#foundation/basics/values/fields-of.ts";
import { isRecord, isString, isVec3 } from "#foundation/basics/values/value-tests.ts";
import type { ProjectFileSaver } from "#store/project-file/saver-registry.ts";

import { measureStore, newPin, type MeasurePin } from "./measure-store.ts";
import type { MeasureRef } from "./measurement/measure-ref.ts";

const isId = (value: unknown): value is string => isString(value) && value !== "";

/** With the fields that files hold, and no others. */
function parseMeasureRef(value: unknown): MeasureRef | null {
  const { kind, bodyId, faceKey, edgeKey, meshId, point, label } = fieldsOf(value);
  if (kind === "point") return isVec3(point) ? { kind, point, label: isString(label) ? label : "Point" } : null;
  if (kind === "mesh") return isId(meshId) ? { kind, meshId } : null;
  // Points and meshes have returned above, as they carry no body id.
  if (!isId(bodyId)) return null;
  if (kind === "face") return isId(faceKey) ? { kind, bodyId, faceKey } : null;
  if (kind === "edge") return isId(edgeKey) ? { kind, bodyId, edgeKey } : null;
  return kind === "body" ? { kind, bodyId } : null;
}

/** A pin that can't be read whole is left out. */
function parseMeasurePins(value: unknown): readonly MeasurePin[] {
  if (!Array.isArray(value)) return [];
  return value.flatMap((entry: unknown) => {
    const { refs, showInViewport } = fieldsOf(entry);
    const read = Array.isArray(refs) ? refs.map(parseMeasureRef) : [];
    // One unreadable reference drops the whole pin, so a box and a broken point don't turn into a
    // measurement of the box alone. A missing showInViewport counts as true.
    return read.length > 0 && read.every((ref) => ref !== null) ? [newPin(read, showInViewport !== false)] : [];
  });
}

export const pinsSaver: ProjectFileSaver = {
  id: "measure.pins",
  order: 300,
  save() {
    const { pins } = measureStore.getState();
    const measurements = pins.map(({ refs, showInViewport }) => ({ refs: refs.map(parseMeasureRef), showInViewport }));
    // Without pins no measurements key is written, and load turns its absence into an empty list.
    return pins.length > 0 ? { viewState: { measurements } } : {};
  },
  load(project) {
    const { measurements } = isRecord(project?.viewState) ? project.viewState : {};
    // Placed points are places in the model that was open before.
    measureStore.setState({ pins: parseMeasurePins(measurements), points: [] });
  },
  subscribe: (onChange) =>
    measureStore.subscribe(({ pins }, former) => {
      if (pins !== former.pins) onChange();
    }),
};

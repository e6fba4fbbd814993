import { MAX_TAPER_DEG } from "#foundation/model/document/project-document.ts";
import type { ExtrudeExtent, ExtrudeFeature } from "#foundation/model/feature-kinds/document/extrude.ts";
import type { ChoiceRow, NumberRow, StepRow } from "#interface/history-cards/step-row.ts";

export function extrudeRows(step: ExtrudeFeature): readonly StepRow[] {
  const { distance, distance2 = 0, startOffset = 0, taper = 0, extent } = step;
  const sides = sidesRow(step);
  const secondSide: NumberRow = {
    label: "Distance 2",
    unit: "mm",
    value: distance2,
    patch: (value) => ({ distance2: Math.max(0, value) }),
  };
  return [
    { label: "Distance", unit: "mm", value: distance, field: "distance", signed: true },
    sides,
    ...(sides.value === "two" ? [secondSide] : []),
    extentRow(extent),
    { label: "Start offset", unit: "mm", value: startOffset, patch: (value) => ({ startOffset: value || undefined }) },
    {
      label: "Taper",
      unit: "°",
      value: taper,
      patch: (value) => ({ taper: value || undefined }),
      // A project with a steeper one could not be saved.
      refuse: (value) =>
        Math.abs(value) > MAX_TAPER_DEG ? `Enter an angle from -${MAX_TAPER_DEG}° to ${MAX_TAPER_DEG}°.` : undefined,
    },
    ...(extent?.kind === "toObject" ? [{ note: `To ${targetWords(extent)}` }] : []),
    operationRow(step),
  ];
}

function sidesRow({ symmetric, distance, distance2 = 0 }: ExtrudeFeature): ChoiceRow {
  const unlessSymmetric = distance2 > 0 ? "two" : "one";
  return {
    label: "Sides",
    ariaLabel: "Extrude sides",
    value: symmetric ? "symmetric" : unlessSymmetric,
    options: [
      { value: "one", label: "One side" },
      { value: "symmetric", label: "Symmetric" },
      { value: "two", label: "Two sides" },
    ],
    // A second distance of 0 reads as one side, so it must not be kept.
    choose: (sides) => ({
      symmetric: sides === "symmetric",
      distance2: sides === "two" ? distance2 || Math.abs(distance) : undefined,
    }),
  };
}

const extentRow = (extent: ExtrudeExtent | undefined): ChoiceRow => ({
  label: "Extent",
  ariaLabel: "Extrude extent",
  value: extent?.kind ?? "distance",
  options: [
    { value: "distance", label: "Distance" },
    { value: "throughAll", label: "Through All" },
    ...(extent?.kind === "toObject" ? [{ value: "toObject", label: "To Object" }] : []),
  ],
  choose: (kind) => (kind === "toObject" ? {} : { extent: kind === "throughAll" ? { kind } : undefined }),
});

function targetWords({ target }: Extract<ExtrudeExtent, { readonly kind: "toObject" }>): string {
  if (target.kind === "body") return "a body";
  return target.face.signature.surface === "plane" ? "a planar face (its plane)" : "a face";
}

function operationRow({ profile, distance, operation }: ExtrudeFeature): ChoiceRow {
  const row = { label: "Operation", ariaLabel: "Extrude operation", choose: (value: string) => ({ operation: value }) };
  const intersect = { value: "intersect", label: "Intersect" };
  if (profile.kind === "face") {
    const automatic = distance < 0 ? "cut" : "join";
    const value = operation === "intersect" ? operation : automatic;
    return { ...row, value, options: [{ value: automatic, label: "Automatic" }, intersect] };
  }
  const options = [
    { value: "new", label: "New body" },
    { value: "join", label: "Join" },
    { value: "cut", label: "Cut" },
    intersect,
  ];
  return { ...row, value: operation, options };
}

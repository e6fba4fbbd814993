import { clamp } from "#foundation/basics/math/clamp.ts";
import { roundTo } from "#foundation/basics/math/round-to.ts";
import { bodyMaterialIds, bodyOpacities } from "#foundation/model/appearance/body-appearance.ts";
import { MIN_OPACITY, type FeatureRecord } from "#foundation/model/document/project-document.ts";
import {
  isAppearanceStep,
  type FaceAppearance,
  type SetAppearanceFeature,
} from "#foundation/model/feature-kinds/document/appearance.ts";
import type { FaceRef } from "#foundation/model/references/face-and-edge-refs.ts";

type Steps = readonly FeatureRecord[];
type FaceProperty = "color" | "material";
type Change = (step: SetAppearanceFeature) => SetAppearanceFeature;

/** The id and name of the new step with this number. */
export type StepNamer = (index: number) => Pick<FeatureRecord, "id" | "name">;

/** A body, and the colour that it has now. */
export interface PaintedBody {
  readonly bodyId: string;
  readonly color: string;
  /** What its faces wear: a copy has that of its original, without a step of its own. */
  readonly faces?: readonly FaceAppearance[];
}

export interface PaintedFace {
  readonly face: FaceRef;
  readonly body: PaintedBody;
}

/** What is absent stays as it is; null takes the face's own away. */
export type FaceChange = Readonly<Partial<Record<FaceProperty, string | null>>>;

export const lastAppearanceStep = (
  features: Steps,
  position: number,
  bodyId: string,
): SetAppearanceFeature | undefined =>
  features
    .slice(0, position)
    .filter(isAppearanceStep)
    .findLast((step) => !step.suppressed && step.bodyId === bodyId);

function facesWithLook(features: Steps, position: number, { bodyId, faces }: PaintedBody) {
  const last = lastAppearanceStep(features, position, bodyId);
  return last ? last.faces : faces;
}

/** How many faces show a colour or a material of their own. */
export const countFaceOverrides = (
  features: Steps,
  position: number,
  body: PaintedBody,
  property: FaceProperty,
): number => (facesWithLook(features, position, body) ?? []).filter((entry) => entry[property] !== undefined).length;

const withFaces = ({ faces: _former, ...step }: SetAppearanceFeature, faces: readonly FaceAppearance[]) => ({
  ...step,
  ...(faces.length > 0 && { faces }),
});

const withoutFaceProperty = (step: SetAppearanceFeature, property: FaceProperty): SetAppearanceFeature => {
  const other = property === "color" ? "material" : "color";
  const kept = (step.faces ?? []).filter((entry) => entry[other] !== undefined);
  return withFaces(
    step,
    kept.map(({ face, [other]: value }) => ({ face, [other]: value })),
  );
};

/** The faces' own materials give way. */
export const inMaterial =
  (material: string | null): Change =>
  (step) => {
    const { material: _former, ...rest } = withoutFaceProperty(step, "material");
    return { ...rest, ...(material !== null && { material }) };
  };

/** The faces' own colours give way. */
export const inColour =
  (color: string): Change =>
  (step) => ({ ...withoutFaceProperty(step, "color"), color });

export const withOpacity =
  (opacity: number): Change =>
  ({ opacity: _former, ...step }) => {
    const rounded = roundTo(clamp(opacity, MIN_OPACITY, 1), 2);
    return { ...step, ...(rounded < 1 && { opacity: rounded }) };
  };

/**
 * Changes the look of whole bodies as it is at a place in the History: in the step just before it where that one is the
 * body's, else in a new one for each body.
 */
export const paintBodies = (
  features: Steps,
  position: number,
  bodies: readonly PaintedBody[],
  change: Change,
  namer: StepNamer,
): Steps =>
  changeSteps(
    features,
    position,
    bodies.map((body) => {
      const { bodyId, color } = body;
      const look = {
        color,
        material: bodyMaterialIds(features, position).get(bodyId),
        opacity: bodyOpacities(features, position).get(bodyId),
        faces: facesWithLook(features, position, body),
      };
      return { bodyId, look, change };
    }),
    namer,
  );

/** As `paintBodies`, for single faces. */
export function paintFaces(
  features: Steps,
  position: number,
  faces: readonly PaintedFace[],
  change: FaceChange,
  namer: StepNamer,
): Steps {
  const bodies = new Map(faces.map(({ face, body }) => [face.bodyId, body]));
  const edits = [...bodies].map(([bodyId, body]): StepEdit => {
    const own = faces.filter(({ face }) => face.bodyId === bodyId);
    const { color, material, opacity } = lastAppearanceStep(features, position, bodyId) ?? {
      color: body.color,
      material: bodyMaterialIds(features, position).get(bodyId),
      opacity: bodyOpacities(features, position).get(bodyId),
    };
    return {
      bodyId,
      look: { color, material, opacity, faces: facesWithLook(features, position, body) },
      change: (step) =>
        withFaces(
          step,
          own.reduce((entries, { face }) => withFace(entries, face, change), step.faces ?? []),
        ),
    };
  });
  return changeSteps(features, position, edits, namer);
}

function withFace(entries: readonly FaceAppearance[], face: FaceRef, change: FaceChange): readonly FaceAppearance[] {
  const at = entries.findIndex((entry) => entry.face.key === face.key);
  const { color = entries[at]?.color, material = entries[at]?.material } = change;
  const entry = { face, ...(color != null && { color }), ...(material != null && { material }) };
  const isEmpty = color == null && material == null;
  return at < 0 ? [...entries, ...(isEmpty ? [] : [entry])] : entries.toSpliced(at, 1, ...(isEmpty ? [] : [entry]));
}

interface StepEdit {
  readonly bodyId: string;
  /** What the body looks like so far. */
  readonly look: {
    readonly [Key in "color" | "material" | "opacity" | "faces"]: SetAppearanceFeature[Key] | undefined;
  } & { readonly color: string };
  readonly change: Change;
}

function changeSteps(features: Steps, position: number, edits: readonly StepEdit[], namer: StepNamer): Steps {
  const before = features[position - 1];
  const [edit, ...others] = edits;
  if (edit && others.length === 0 && before && isAppearanceStep(before)) {
    if (!before.suppressed && before.bodyId === edit.bodyId) return features.with(position - 1, edit.change(before));
  }
  const steps = edits.map(({ bodyId, look: { color, material, opacity, faces }, change }, index) =>
    change({
      ...namer(index),
      suppressed: false,
      kind: "setAppearance",
      bodyId,
      color,
      ...(material !== undefined && { material }),
      ...(opacity !== undefined && { opacity }),
      ...(faces !== undefined && { faces }),
    }),
  );
  return features.toSpliced(position, 0, ...steps);
}

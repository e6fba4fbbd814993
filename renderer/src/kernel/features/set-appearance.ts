/*
 * Gives a body its colour and replaces its face styles with those of this step. Each face
 * reference is either stored under its undivided name or resolved to one face; the unresolved ones
 * are counted for a single warning, and the body changes only after all have been read.
 */
import type { FaceStyle } from "#foundation/model/evaluation/result-body.ts";
import type { SetAppearanceFeature } from "#foundation/model/feature-kinds/document/appearance.ts";
import { stripDuplicateSuffix } from "#foundation/model/references/topology-keys.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { BodyRecord, EvaluationState } from "#kernel/model/evaluation-state.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { requireBody } from "#kernel/references/require-body.ts";

/** Colours a body and styles single faces of it; whatever styles they had before go. */
export function evaluateSetAppearance(
  { bodyId, color, faces = [] }: SetAppearanceFeature,
  state: EvaluationState,
  { resolveFace }: KernelContext,
): void {
  const body = requireBody(state, bodyId);
  const styles: Record<string, FaceStyle> = {};
  let lost = 0;
  for (const { face, color: faceColor, material } of faces) {
    const style = {
      ...(faceColor !== undefined && { color: faceColor }),
      ...(material !== undefined && { material }),
    };
    // Asked first, because resolving yields a single face and would leave the other parts without
    // the style.
    if (isDivided(body, face.key)) {
      // Each of its parts finds the style by this name.
      styles[face.key] = style;
      continue;
    }
    try {
      styles[resolveFace(body, face, (message) => state.warn(message)).geom.key] = style;
    } catch (error) {
      // Only a face that can't be found is forgiven; other errors go on.
      if (!(error instanceof FeatureError)) throw error;
      lost += 1;
    }
  }
  if (lost > 0) state.warn(`${lost} ${lost === 1 ? "face keeps" : "faces keep"} the body appearance: the face is gone`);
  body.color = color;
  if (faces.length > 0) body.faceStyles = styles;
  else delete body.faceStyles;
}

/**
 * With faces "a#1" and "a#2", "a" is divided, but "a#1" is not, since a face bears that very key.
 */
const isDivided = ({ faces }: BodyRecord, faceKey: string): boolean =>
  !faces.some(({ key }) => key === faceKey) && faces.some(({ key }) => stripDuplicateSuffix(key) === faceKey);

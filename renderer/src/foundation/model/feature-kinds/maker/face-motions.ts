/*
 * Picks out the steps that move single faces and tells which body they change.
 */
import type { FeatureRecord } from "../../document/project-document.ts";
import type { MoveFaceFeature } from "../direct-edit/move-face.ts";
import type { OffsetFaceFeature } from "../direct-edit/offset-face.ts";

/** A step that moves single faces of a body. */
export type FaceMotion = MoveFaceFeature | OffsetFaceFeature;

export const isFaceMotion = (step: FeatureRecord): step is FaceMotion => ["moveFace", "offsetFace"].includes(step.kind);

/**
 * An offset answers for its first face alone; with no faces the result is undefined.
 */
export const movedHost = (step: FaceMotion): string | undefined =>
  (step.kind === "moveFace" ? step.face : step.faces[0])?.bodyId;

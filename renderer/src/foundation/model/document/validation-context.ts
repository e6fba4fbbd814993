import type { Vec3 } from "#foundation/basics/math/vec3.ts";

import type { EdgeRef, FaceRef } from "../references/face-and-edge-refs.ts";

/** An unreadable or invalid project file; the message is a complete sentence for the user. */
export class ProjectFileError extends Error {
  override readonly name = "ProjectFileError";
}

/** What validators of feature kinds are given. */
export interface ValidationContext {
  /** Refuses the file: "Invalid project file at {path}: {message}". */
  readonly fail: (path: string, message: string) => never;
  readonly faceRef: (value: unknown, path: string) => FaceRef;
  readonly edgeRef: (value: unknown, path: string) => EdgeRef;
}

/** What validators of the document's extension fields are given besides. */
export interface FieldValidationContext extends ValidationContext {
  readonly isRecord: (value: unknown) => value is Readonly<Record<string, unknown>>;
  readonly isString: (value: unknown) => value is string;
  readonly isNumber: (value: unknown) => value is number;
  readonly isBoolean: (value: unknown) => value is boolean;
  readonly isVec3: (value: unknown) => value is Vec3;
}

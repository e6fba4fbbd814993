import type { DisplayUnit } from "#foundation/basics/text/display-units.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import type { BodySources } from "#foundation/model/provenance/body-credits.ts";

import type { ExportAnimation } from "../gltf/node-animation.ts";

import type { MeshFormat } from "./mesh-formats.ts";

/** What files tell of a body; reference meshes take part as bodies. */
export type ExportBody = Pick<ResultBody, "id" | "name" | "color" | "createdBy" | "mesh" | "faces" | "faceStyles">;

/** The steps are those that take effect: they also tell the materials. */
export interface MeshExportRequest extends BodySources {
  readonly format: MeshFormat;
  /** In the order of the file. */
  readonly bodies: readonly ExportBody[];
  readonly unit?: DisplayUnit;
  /** Binary by default. */
  readonly stlFormat?: "binary" | "ascii";
  /** What a binary STL says of itself, unless it credits others; by default the name of its only body. */
  readonly stlHeader?: string;
  readonly title: string;
  /** Where bodies are to stand instead: column-major matrices of 16 numbers by body id. */
  readonly transforms?: ReadonlyMap<string, readonly number[]>;
  /** Only for GLB. */
  readonly animation?: ExportAnimation;
}

import type { DisplayUnit } from "#foundation/basics/text/display-units.ts";
import type { BodyMesh } from "#foundation/model/evaluation/result-body.ts";

/** A folder of the assembly structure that a STEP file gets. */
export interface AssemblyFolder {
  readonly name: string;
  readonly children: readonly ({ readonly bodyId: string } | AssemblyFolder)[];
}

export interface StepExportOptions {
  /** Names by body id; a blank one leaves the body its own. */
  readonly names?: Readonly<Record<string, string>>;
  /** False writes every copy of a part as a part of its own. */
  readonly sharedInstances?: boolean;
  readonly assembly?: AssemblyFolder;
  readonly rootName?: string;
  readonly unit?: DisplayUnit;
  readonly schema?: "AP203" | "AP214" | "AP242";
}

export interface IgesExportOptions {
  readonly unit?: DisplayUnit;
  readonly mode?: "brep" | "faces";
}

export interface MeshExportOptions {
  /** All bodies when absent. */
  readonly bodyIds?: readonly string[];
  /** In millimetres. */
  readonly tolerance: number;
  /** In radians. */
  readonly angularTolerance: number;
}

export interface ExportedMesh {
  readonly id: string;
  readonly name: string;
  readonly color: string;
  readonly mesh: BodyMesh;
}

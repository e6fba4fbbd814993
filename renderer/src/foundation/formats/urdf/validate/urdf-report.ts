import type { RobotValidationReport } from "../../robots/validation-report.ts";

export interface UrdfJoint {
  readonly name: string;
  readonly type: string;
  /** Both are names of links. */
  readonly parent: string;
  readonly child: string;
  readonly mimic: boolean;
  readonly lower: number | null;
  readonly upper: number | null;
}

/** What an SRDF is held against. */
export interface UrdfSummary {
  readonly robotName: string;
  readonly rootLink: string;
  readonly links: readonly string[];
  readonly joints: readonly UrdfJoint[];
  readonly totalMass: number;
}

export interface UrdfReport extends RobotValidationReport {
  /** Null when there is an error. */
  readonly summary: UrdfSummary | null;
}

export interface UrdfValidationOptions {
  /** Without it the files of meshes are not looked for. */
  readonly meshExists?: (path: string) => boolean;
  /** References to this package count as local. */
  readonly packageName?: string;
}

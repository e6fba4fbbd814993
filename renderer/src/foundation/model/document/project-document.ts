import type { Parameter } from "../parameters/parameter.ts";

export const PROJECT_FORMAT_ID = "vovarovad-korvath";
export const SCHEMA_VERSION = 3;

/** The smallest length in millimetres that handles and fields of the modelling tools produce. */
export const MIN_FEATURE_SIZE = 0.1;
export const MIN_OPACITY = 0.05;
/** The largest magnitude of an extrude's taper, in degrees. */
export const MAX_TAPER_DEG = 80;

/**
 * One step of the History: the common fields and those of its kind. A record keeps fields that its kind does not
 * know, so that they survive reading and writing.
 */
export interface FeatureRecord {
  readonly id: string;
  readonly name: string;
  readonly kind: string;
  readonly suppressed: boolean;
  readonly [field: string]: unknown;
}

export interface RequiredCapability {
  readonly id: string;
  readonly label: string;
}

/** The document as it is read and as the store edits it; registered extension fields stand beside the core fields. */
export interface ProjectDocument {
  readonly format: typeof PROJECT_FORMAT_ID;
  readonly schemaVersion: typeof SCHEMA_VERSION;
  readonly appVersion: string;
  readonly units: "mm";
  readonly projectName: string;
  readonly thumbnail?: string;
  readonly features: readonly FeatureRecord[];
  readonly parameters: readonly Parameter[];
  readonly createdAt: string;
  readonly modifiedAt: string;
  readonly [extensionField: string]: unknown;
}

/** The first body that a step creates. */
export const featureBodyId = (featureId: string): string => `body:${featureId}`;

/** The further bodies of a step that creates several; `n` counts from 0. */
export const copyBodyId = (featureId: string, n: number): string => `body:${featureId}:${n}`;

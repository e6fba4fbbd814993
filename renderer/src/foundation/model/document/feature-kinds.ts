import { keyedRegistry } from "#foundation/basics/registry/keyed-registry.ts";

import type { BodyList } from "./body-list.ts";
import { registerFormatCapability } from "./format-capabilities.ts";
import type { FeatureRecord } from "./project-document.ts";
import type { ValidationContext } from "./validation-context.ts";

/** An ability of the file format that some steps of a kind use; a program without it refuses the file. */
export interface CapabilityDeclaration<Feature extends FeatureRecord> {
  /** "area.field". */
  readonly id: string;
  readonly label: string;
  usedBy(feature: Feature): boolean;
}

export interface SketchProfileUse {
  readonly featureId: string;
  /** Region keys, when only some profiles of the sketch are used. */
  readonly regions?: readonly string[];
}

/**
 * What the program knows of one kind of History step. The hooks get records that were validated or built here, so they
 * are typed with the kind's own record; `validate` gets whatever the file held.
 */
export interface FeatureKindDefinition<Feature extends FeatureRecord = FeatureRecord> {
  readonly kind: string;
  readonly module: string;
  /** The step's name for people, and the prefix of new steps' names. */
  readonly label: string;
  /** Numeric fields that may carry an expression in "{field}Expression". */
  readonly expressionFields?: readonly string[];
  /** Those whose value may be zero or negative. */
  readonly signedExpressionFields?: readonly string[];
  sketchIdsUsedBy?(feature: Feature): readonly string[];
  sketchProfilesUsedBy?(feature: Feature): readonly SketchProfileUse[];
  /** For steps that do the same to any number of bodies. */
  bodyList?(feature: Feature): BodyList | undefined;
  /** Whether the step changes bodies that already exist. */
  booleanResult?(feature: Feature): boolean;
  readonly formatCapabilities?: readonly CapabilityDeclaration<Feature>[];
  /** Checks the fields of the kind, in the order in which people read about them, and fails at the first problem. */
  validate(feature: FeatureRecord, path: string, context: ValidationContext): void;
}

const kinds = keyedRegistry<FeatureKindDefinition>("Feature kind", (definition) => definition.kind);

export function registerFeatureKind(definition: FeatureKindDefinition): void {
  if (!kinds.admits(definition)) return;
  for (const { id, label } of definition.formatCapabilities ?? []) {
    registerFormatCapability({ id, label, module: definition.module });
  }
  kinds.register(definition);
}

export const getFeatureKind = (kind: string): FeatureKindDefinition | undefined => kinds.get(kind);
export const registeredFeatureKinds = (): readonly FeatureKindDefinition[] => kinds.all();

export const featureKindLabel = (kind: string): string => getFeatureKind(kind)?.label ?? kind;

export const expressionFieldsOf = (kind: string): readonly string[] => getFeatureKind(kind)?.expressionFields ?? [];

export const isSignedExpressionField = (kind: string, field: string): boolean =>
  getFeatureKind(kind)?.signedExpressionFields?.includes(field) ?? false;

export const sketchIdsUsedByFeature = (feature: FeatureRecord): readonly string[] =>
  getFeatureKind(feature.kind)?.sketchIdsUsedBy?.(feature) ?? [];

/** The profiles that the step names, then every sketch that it consumes whole. */
export function sketchProfilesUsedByFeature(feature: FeatureRecord): readonly SketchProfileUse[] {
  const named = getFeatureKind(feature.kind)?.sketchProfilesUsedBy?.(feature) ?? [];
  const rest = sketchIdsUsedByFeature(feature).filter((id) => !named.some((use) => use.featureId === id));
  return [...named, ...rest.map((featureId) => ({ featureId }))];
}

const BODY_CHANGING_OPERATIONS: ReadonlySet<unknown> = new Set(["join", "cut", "intersect"]);

/** True when the step changes existing bodies, so that its result is checked before it is committed. */
export const isBooleanResult = (feature: FeatureRecord): boolean =>
  BODY_CHANGING_OPERATIONS.has(feature.operation) || (getFeatureKind(feature.kind)?.booleanResult?.(feature) ?? false);

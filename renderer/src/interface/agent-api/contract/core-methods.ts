/*
 * Arranges the specs of the core methods into groups, each with one order value from `API_ORDER`.
 * The specs are written elsewhere as plain records by name, and `group` wraps every one in the `{
 * spec }` entry that a contribution expects.
 */
import type { ApiContribution, ApiMethodSpec } from "#store/api/api-contribution.ts";
import { API_ORDER } from "#store/api/api-order.ts";

import { EXPORT_METHODS } from "./methods/export-methods.ts";
import { FEATURE_METHODS } from "./methods/feature-methods.ts";
import { PROJECT_METHODS } from "./methods/project-methods.ts";
import { HEAD_METHODS, SELECTION_METHODS } from "./methods/reading-methods.ts";
import { TRANSACTION_METHODS } from "./methods/transaction-methods.ts";

/**
 * Taken from the contribution type, so that a change of its shape shows up here as a type error.
 */
type MethodGroup = NonNullable<ApiContribution["methods"]>[number];

/** The session serves these methods itself, so they have no handler here. */
const group = (order: number, specs: Readonly<Record<string, ApiMethodSpec>>): MethodGroup => ({
  order,
  methods: Object.fromEntries(Object.entries(specs).map(([name, spec]) => [name, { spec }])),
});

/**
 * Transactions and exports share one order value and are merged by spreading, so their names must
 * differ: for a name in both, the export spec would win.
 */
export const CORE_METHODS: readonly MethodGroup[] = [
  group(API_ORDER.methods.coreHead, HEAD_METHODS),
  group(API_ORDER.methods.coreSelection, SELECTION_METHODS),
  group(API_ORDER.methods.coreFeatures, FEATURE_METHODS),
  group(API_ORDER.methods.coreTail, { ...TRANSACTION_METHODS, ...EXPORT_METHODS }),
  group(API_ORDER.methods.coreProject, PROJECT_METHODS),
];

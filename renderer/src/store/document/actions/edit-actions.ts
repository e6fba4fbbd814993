/*
 * Turns edits of single features into commits of the whole feature list. Each edit is a function
 * from the old list to a new one, and answering the very same list means that nothing changed. The
 * shared commit helper relies on that identity to skip empty steps, and runs the edit anew when a
 * waiting check has altered the list in between. Parameter edits also work out expressions before
 * the records are compared.
 */
import { mapChanged } from "#foundation/basics/values/map-changed.ts";
import { isString } from "#foundation/basics/values/value-tests.ts";
import { expressionFieldsOf } from "#foundation/model/document/feature-kinds.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { evaluateFeatureExpression } from "#foundation/model/parameters/expression-input.ts";
import { expressionValuesAt } from "#foundation/model/parameters/sketch-dimension-names.ts";
import { withFollowing } from "#foundation/model/profiles/following/follow-regions.ts";

import { commitFeatures, type FeatureCommit } from "../commit-features.ts";
import type { DocumentRuntime } from "../document-runtime.ts";
import type { DocumentActions, DocumentFields, FeaturePatch } from "../document-state.ts";
import { allocateFeatureId, nextFeatureName } from "../feature-ids.ts";
import { parameterValues } from "../parameter-values.ts";

type EditActions = Pick<
  DocumentActions,
  | "setProjectName"
  | "addFeature"
  | "addImportedBody"
  | "setSuppressed"
  | "renameFeature"
  | "deleteFeature"
  | "editFeatureParams"
  | "allocateFeatureId"
>;

/** Changes of single steps. A change that changes nothing is no step of undo. */
export function editActions(runtime: DocumentRuntime): EditActions {
  const { get, set } = runtime;

  // The edit may run twice, so it must depend on the list it gets and have no effects of its own.
  const commit = (
    edit: (features: readonly FeatureRecord[]) => readonly FeatureRecord[],
    options?: FeatureCommit,
  ): void => {
    const { features } = get();
    const edited = edit(features);
    if (edited === features) return;
    // A tool's step that only waits for its check is done to the user, and stays.
    runtime.commitCheck?.commitNow();
    // commitNow may have put a feature into the store. The first result was made without it and
    // would drop it, so the edit is then repeated on the current list.
    commitFeatures(runtime, get().features === features ? edited : edit(get().features), options);
  };

  const append = (feature: FeatureRecord, selection = [{ kind: "feature", featureId: feature.id } as const]): void =>
    commit((features) => [...features, feature], { selection });

  // The change must hand back the same record where nothing differs; mapChanged can then keep the
  // list, and commit sees no edit.
  const changeEach = (ids: string | readonly string[], change: (feature: FeatureRecord) => FeatureRecord): void => {
    const isMeant = includedIn(ids);
    commit((features) => mapChanged(features, (feature) => (isMeant(feature) ? change(feature) : feature)));
  };

  return {
    setProjectName(name) {
      const projectName = name.trim();
      if (projectName !== "") set({ projectName });
    },
    addFeature: append,
    addImportedBody({ data, fileName }) {
      // Id and name are fixed before the commit, so a repeated edit appends the same record and
      // takes no second number.
      const id = allocateFeatureId(runtime, "import");
      const name = nextFeatureName("Import", get().features);
      append({ id, name, suppressed: false, kind: "importStep", data, fileName });
    },
    setSuppressed: (ids, suppressed) =>
      changeEach(ids, (feature) => (feature.suppressed === suppressed ? feature : { ...feature, suppressed })),
    renameFeature: (id, name) => changeEach(id, (feature) => (feature.name === name ? feature : { ...feature, name })),
    deleteFeature(ids) {
      const isMeant = includedIn(ids);
      // filter makes a new list even if nothing goes, hence the test with some: deleting an
      // unknown id is no step.
      commit((features) => (features.some(isMeant) ? features.filter((feature) => !isMeant(feature)) : features));
    },
    editFeatureParams: (id, patch, following = []) =>
      commit((features) => {
        // get() is read inside the edit, so a second run works out expressions with the features
        // and parameters of that moment.
        const edited = mapChanged(features, (feature) =>
          feature.id === id ? editedFeature(get(), feature, patch) : feature,
        );
        return following.length > 0 ? withFollowing(edited, following) : edited;
      }),
    allocateFeatureId: (kind, reserved) => allocateFeatureId(runtime, kind, reserved),
  };
}

/**
 * A lone id is wrapped first, because a Set made from a string would hold its single characters.
 */
function includedIn(ids: string | readonly string[]): (feature: FeatureRecord) => boolean {
  const included = new Set(isString(ids) ? [ids] : ids);
  return ({ id }) => included.has(id);
}

/** The step with the patch in it, and with the numbers that the patch's expressions stand for. */
function editedFeature(
  { features, parameters }: DocumentFields,
  feature: FeatureRecord,
  patch: FeaturePatch,
): FeatureRecord {
  const edited = { ...feature, ...patch };
  const expressions = expressionFieldsOf(feature.kind).map((field) => [field, `${field}Expression`] as const);
  // Fields whose expression the patch does not mention are left alone. For a field `depth`, the
  // patch { depthExpression: "w * 2" } with w at 5 sets depth to 10 and keeps the text beside it.
  for (const [field, twin] of expressions.filter(([, name]) => name in patch)) {
    const text = patch[twin];
    // Anything but a text takes the expression away. The number stays as it is, and the key itself
    // is removed below.
    if (!isString(text)) {
      edited[twin] = undefined;
      continue;
    }
    const values = expressionValuesAt(features, parameterValues(parameters), feature.id);
    const result = evaluateFeatureExpression(feature.kind, field, text, values);
    // A text that cannot be evaluated is still kept, while the field holds the number it had or
    // got from the patch.
    if (result.ok) edited[field] = result.value;
  }
  // Undefined in a patch means that the field goes. This follows the loop, which sets undefined
  // itself, and precedes the comparison, which counts keys.
  for (const key of Object.keys(patch)) if (edited[key] === undefined) delete edited[key];
  return isSameRecord(feature, edited) ? feature : edited;
}

/**
 * Values are compared by identity: NaN equals NaN, but a new array with the same content is a
 * change.
 */
const isSameRecord = (a: FeatureRecord, b: FeatureRecord): boolean =>
  Object.keys(a).length === Object.keys(b).length && Object.keys(a).every((key) => Object.is(a[key], b[key]));

/*
 * Builds exploded views from partial input and checks them by the rules of the document. Creating
 * and changing fill in defaults, validate the result and return it without storing it, so
 * committing is left to the caller. Refusals are thrown as ExplodeEditError.
 */
import { byIdOrName } from "#foundation/basics/values/by-id-or-name.ts";
import { withFields } from "#foundation/basics/values/with-fields.ts";
import { nextSuffixedId } from "#foundation/model/assembly/element-ids.ts";
import { FEATURE_CONTEXT } from "#foundation/model/document/validation-contexts.ts";
import {
  EXPLODE_LIMITS,
  missingViewText,
  type ExplodeStep,
  type ExplodeView,
} from "#foundation/model/explode/explode-view.ts";
import { validateExplodeViews } from "#foundation/model/explode/validate-views.ts";

import { ExplodeEditError } from "../explode-errors.ts";

/**
 * The parts are the one thing that has no default.
 */
export type StepInput = Partial<ExplodeStep> & Pick<ExplodeStep, "components">;

export interface ViewInput {
  readonly id?: string;
  readonly name?: string;
  /** Null, or an amount of 0, for none. */
  readonly auto?: ExplodeView["auto"] | null;
  readonly steps?: readonly StepInput[];
  readonly trails?: boolean;
}

/** Millimetres. */
export const DEFAULT_DISTANCE = 20;

/** Refuses what the project file could not hold. The list is a new one each time. */
export const checkedViews = (views: unknown): readonly ExplodeView[] =>
  validateExplodeViews(views, {
    ...FEATURE_CONTEXT,
    // Throwing here ends validation at the first problem and names the place where it was found.
    fail(path, message) {
      throw new ExplodeEditError(`${path}: ${message}`);
    },
  });

export function findExplodeView(views: readonly ExplodeView[], ref: string): ExplodeView {
  const view = byIdOrName(views, ref);
  if (!view) throw new ExplodeEditError(missingViewText(views, ref), "notFound");
  return view;
}

/** Fills in what is left out; a step whose id is taken gets another. */
export function normalizeExplodeSteps(steps: readonly StepInput[]): readonly ExplodeStep[] {
  if (steps.length > EXPLODE_LIMITS.steps) throw new ExplodeEditError(`At most ${EXPLODE_LIMITS.steps} steps`);
  // Holds the ids of the steps before the current one, so the first to use an id keeps it. The ids
  // step-1, none, step-1 become step-1, step-2, step-3.
  const ids = new Set<string>();
  let number = 1;
  return steps.map((step, index) => {
    let { id } = step;
    if (id === undefined || ids.has(id)) {
      while (ids.has(`step-${number}`)) number += 1;
      id = `step-${number}`;
    }
    ids.add(id);
    const { name = `Step ${index + 1}`, components, direction = "auto", distance = DEFAULT_DISTANCE, rotate } = step;
    return { id, name, components, direction, distance, ...(rotate !== undefined && { rotate }) };
  });
}

export function createExplodeView(views: readonly ExplodeView[], input: ViewInput): ExplodeView {
  const ids = views.map(({ id }) => id);
  const { id = nextSuffixedId("explode", ids), name = `Exploded view ${views.length + 1}` } = input;
  const { auto, steps = [], trails = true } = input;
  // Unlike the taken id of a step, that of a view is refused and not replaced.
  if (ids.includes(id)) throw new ExplodeEditError(`An exploded view "${id}" exists already`);
  const view: ExplodeView = {
    id,
    name,
    ...(auto && auto.amount !== 0 && { auto }),
    steps: normalizeExplodeSteps(steps),
    trails,
  };
  // Validated along with the others, so rules that span the whole list count before anything is
  // committed.
  checkedViews([...views, view]);
  return view;
}

export function withExplodeViewChanges(view: ExplodeView, changes: Omit<ViewInput, "id">): ExplodeView {
  // A field left undefined stays as it is. For the spread, null or an amount of 0 is passed on as
  // an explicit undefined, which takes it away. Steps are replaced as a whole list, not merged.
  const { name, trails, steps, auto } = changes;
  const changed = withFields(view, {
    ...(name !== undefined && { name }),
    ...(auto !== undefined && { auto: auto && auto.amount !== 0 ? auto : undefined }),
    ...(steps && { steps: normalizeExplodeSteps(steps) }),
    ...(trails !== undefined && { trails }),
  });
  // Looks at this view alone; the whole list is checked again on commit.
  checkedViews([changed]);
  return changed;
}

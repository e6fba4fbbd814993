/*
 * Decides whether a method that the assistant wants to call needs the user's consent first, and
 * with which words to ask for it. classifyDestructiveStep looks the method up in a table of
 * classifiers, which compare its parameters with what the document held when the turn started and
 * what it holds now. Where they find nothing to ask, the rule for reliefs has its say, and null
 * from both lets the step go on. Nothing here asks the user or changes the document or the turn:
 * the result only describes the question.
 */
import { apiMethodSpecs } from "#store/api/api-registry.ts";
import type { DocumentState } from "#store/document/document-state.ts";

import { turnSteps, type AssistantTurn } from "./turns/assistant-turn.ts";

/** What the user is asked before the agent destroys something of theirs. */
export interface ApprovalRequest {
  readonly method: string;
  readonly title: string;
  readonly detail: string;
  /** Once approved, the rest of the turn may change this relief. */
  readonly reliefId?: string;
}

/**
 * The classifiers take no more of a turn than this, so a caller needs no complete AssistantTurn.
 * What counts as the user's own is judged by `start` and `startMeshes`, not by who made an item.
 */
export type ClassifiedTurn = Pick<
  AssistantTurn,
  "mark" | "start" | "startMeshes" | "foreignChanges" | "changeableReliefs"
>;
type Params = Readonly<Record<string, unknown>>;
type Question = Omit<ApprovalRequest, "method">;
type Classifier = (turn: ClassifiedTurn, params: Params, document: DocumentState) => Question | null;

interface Named {
  readonly id: string;
  readonly name?: string;
}

/** Methods take an id or a name. Whichever they would choose, the user is asked if it may be theirs. */
const ownedItem = <Item extends Named>(key: unknown, now: readonly Item[], start: readonly Named[]): Item | undefined =>
  now.find(({ id, name }) => (id === key || name === key) && start.some((former) => former.id === id));

/**
 * Keyed by the exact method name. A method without an entry goes on unasked unless the rule for
 * reliefs catches it, so a new destructive method needs an entry here. A Map finds only its own
 * keys, where a plain object would also answer to inherited names such as "constructor".
 */
const CLASSIFIERS: ReadonlyMap<string, Classifier> = new Map<string, Classifier>([
  [
    "feature.delete",
    ({ start }, { featureId }, { features }) => {
      // This one takes an id only, not a name. A step that was made during the turn isn't in
      // `start` and may go without a question.
      if (!start.features.some(({ id }) => id === featureId)) return null;
      // The step may be gone from the document by now though it was there at the start; then its
      // id stands in the title.
      const name = features.find(({ id }) => id === featureId)?.name ?? String(featureId);
      return {
        title: `Delete the step “${name}”`,
        detail:
          "This step existed before the assistant started; later steps that use it may fail. Undo brings it back.",
      };
    },
  ],
  [
    "parameter.delete",
    ({ start }, { parameterId }, { parameters }) => {
      // Ownership goes by id even if the key is a name. If p1 "width" was there at the start and
      // the turn added p2 "width", the key "width" passes over p2, finds p1 and leads to a
      // question.
      const parameter = ownedItem(parameterId, parameters, start.parameters);
      if (!parameter) return null;
      const title = `Delete the parameter “${parameter.name}”`;
      return { title, detail: "The parameter existed before the assistant started." };
    },
  ],
  [
    "checks.remove",
    ({ start }, { checkId }, { checks }) => {
      const check = ownedItem(checkId, checks, start.checks);
      if (!check) return null;
      const detail = "The check existed before the assistant started. Undo brings it back.";
      // A check may have no name; its kind then tells the user which one is meant.
      return { title: `Remove the check “${check.name ?? check.kind}”`, detail };
    },
  ],
  [
    "joint.delete",
    ({ start }, { jointId }, { assemblyDocument }) => {
      const joint = ownedItem(jointId, assemblyDocument.assembly.joints, start.assemblyDocument.assembly.joints);
      if (!joint) return null;
      const detail =
        "The joint existed before the assistant started; couplings and poses lose it. Undo brings it back.";
      return { title: `Delete the joint “${joint.name}”`, detail };
    },
  ],
  [
    "assembly.components.delete",
    ({ start }, { componentId }, { assemblyDocument }) => {
      const { components } = assemblyDocument.assembly;
      const component = ownedItem(componentId, components, start.assemblyDocument.assembly.components);
      if (!component) return null;
      const detail = "The component existed before the assistant started; its joints go with it. Undo brings it back.";
      return { title: `Delete the component “${component.name}”`, detail };
    },
  ],
  [
    "history.undo",
    (turn, _, document) => {
      // What somebody else did meanwhile may lie on top.
      if (turnSteps(turn, document) > 0 && turn.foreignChanges === 0) return null;
      // Asked if the turn has no steps of its own to undo, or if there were foreign changes: with
      // 2 own steps and 1 foreign change the user still decides.
      return {
        title: "Undo a change made before this turn",
        detail: "The assistant wants to undo a step it did not make in this turn (your own or an earlier one).",
      };
    },
  ],
  [
    "history.merge",
    ({ start }) =>
      start.features.length === 0
        ? null
        : {
            title: "Merge the History",
            detail: "The assistant wants to replace all steps with one. Undo brings them back.",
          },
  ],
  [
    "project.new",
    () => ({
      title: "Start a new, empty project",
      detail: "The assistant wants to replace the open project with a new one.",
    }),
  ],
  [
    "project.open",
    () => ({ title: "Open another project", detail: "The assistant wants to replace the open project." }),
  ],
]);

/** Reliefs know no undo: whatever changes one of the user's loses what it was. */
function classifyReliefChange(turn: ClassifiedTurn, method: string, { reliefId }: Params, document: DocumentState) {
  // Methods that only read are not of the kind "command" and pass here. The prefix is tested
  // first, so the specs are looked up for relief methods alone.
  if (!method.startsWith("relief.") || apiMethodSpecs()[method]?.kind !== "command") return null;
  const relief = document.referenceMeshes.find(({ id }) => id === reliefId);
  // A relief that the turn made itself is missing from `startMeshes` and may be changed or deleted
  // freely.
  if (!relief || !turn.startMeshes.some(({ id }) => id === relief.id)) return null;
  const { id, name } = relief;
  const before = "The relief existed before the assistant started";
  // Deleting comes before the look at `changeableReliefs`, so leave to change a relief doesn't
  // cover its deletion. The question also carries no `reliefId`, since approving it grants nothing
  // for later steps.
  if (method === "relief.delete")
    return { title: `Delete the relief “${name}”`, detail: `${before}. Undo can't bring it back.` };
  if (turn.changeableReliefs.has(id)) return null;
  return {
    title: `Change the relief “${name}”`,
    detail: `${before}, and Undo can't take changes of it back.`,
    reliefId: id,
  };
}

/** Null for a step that may go on without a question. */
export function classifyDestructiveStep(
  turn: ClassifiedTurn,
  method: string,
  params: Params,
  document: DocumentState,
): ApprovalRequest | null {
  // No key of the table begins with "relief.", so a null from a classifier stays null after the
  // second rule.
  const question =
    CLASSIFIERS.get(method)?.(turn, params, document) ?? classifyReliefChange(turn, method, params, document);
  return question && { method, ...question };
}

import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";
import { documentStore } from "#store/document/document-store.ts";
import { acceptPick, type PickSession } from "#store/picking/pick-session.ts";
import { isPickTool } from "#store/tools/active-tool.ts";

const MESH_PROBLEM = "This is a mesh. Select it and convert it to a solid first.";

/** Gives clicks to the command that is collecting what it needs. */
export class SessionClicks {
  /** As it was before the last click, if that went to it. */
  #before: PickSession | null = null;

  /** One of the others was meant when the item itself is of no use. */
  click(session: PickSession, item: SelectionItem | null, others: () => readonly SelectionItem[] = () => []): void {
    if (!item) return;
    const state = documentStore.getState();
    if (item.kind === "mesh") {
      state.updatePickSession((current) => ({ ...current, problem: MESH_PROBLEM }));
      return;
    }
    this.#before = session;
    const isTaken = (clicked: SelectionItem): boolean => acceptPick(session, clicked, state).problem === null;
    const meant = isTaken(item) ? item : (others().find(isTaken) ?? item);
    state.updatePickSession((current) => acceptPick(current, meant, state));
  }

  /**
   * Called for every click; true when it is the second half of one that a session took. The whole body or sketch then
   * takes the place of the part, also when that has started the tool already.
   */
  completes(whole: SelectionItem | null, isDouble: boolean): boolean {
    const before = this.#before;
    this.#before = null;
    if (!before || !isDouble) return false;
    const state = documentStore.getState();
    const meant = whole && acceptPick(before, whole, state);
    if (meant?.problem !== null) return true;
    if (!isPickTool(state.activeTool)) {
      state.clearSelection();
      state.beginPickSession(meant.commandId);
    }
    state.updatePickSession(() => meant);
    return true;
  }
}

import { isRecord } from "#foundation/basics/values/value-tests.ts";
import type { ProjectDocument } from "#foundation/model/document/project-document.ts";

type SavedParts = Readonly<Record<string, unknown>>;

/** Moves a part of a store into the project file and back. */
export interface ProjectFileSaver {
  readonly id: string;
  /** Lower is asked first. */
  readonly order: number;
  save(): {
    /** Fields of the file itself. */
    readonly fields?: SavedParts;
    /** Parts of the file's view state. */
    readonly viewState?: SavedParts;
  };
  /** Null for a new project. */
  load(project: ProjectDocument | null): void;
  /** For a part that is still being rebuilt when `load` returns. Never fails. */
  whenLoaded?(): Promise<void>;
  /**
   * Calls back whenever the part changes, since the project then has unsaved changes; with true for what came along with
   * a new step, and is forgotten when that is undone.
   */
  subscribe?(onChange: (isOfNewStep?: boolean) => void): () => void;
}

let savers: readonly ProjectFileSaver[] = [];

/** In their order. */
export const projectFileSavers = (): readonly ProjectFileSaver[] => savers;

export function registerProjectFileSaver(saver: ProjectFileSaver): void {
  if (savers.includes(saver)) return;
  if (savers.some(({ id }) => id === saver.id)) throw new Error(`Project file saver "${saver.id}" is registered twice`);
  savers = [...savers, saver].toSorted((a, b) => a.order - b.order);
}

/** What all savers put into the file. */
export function collectSavedState(): { readonly fields: SavedParts; readonly viewState: SavedParts } {
  const saved = savers.map((saver) => saver.save());
  return {
    fields: Object.assign({}, ...saved.map(({ fields }) => fields)),
    viewState: mergeParts(saved.map(({ viewState }) => viewState ?? {})),
  };
}

/** Several savers may contribute to one part of the view state, such as the section. */
function mergeParts(contributions: readonly SavedParts[]): SavedParts {
  const merged = new Map<string, unknown>();
  for (const [part, value] of contributions.flatMap((parts) => Object.entries(parts))) {
    const former = merged.get(part);
    merged.set(part, isRecord(former) && isRecord(value) ? { ...former, ...value } : value);
  }
  return Object.fromEntries(merged);
}

/** Puts every saver's part of the project back into its store. */
export function loadSavedState(project: ProjectDocument | null): void {
  for (const saver of savers) saver.load(project);
}

export async function whenSavedStateLoaded(): Promise<void> {
  await Promise.all(savers.map(async (saver) => saver.whenLoaded?.()));
}

import { fieldsOf } from "#foundation/basics/values/fields-of.ts";
import { isRecord } from "#foundation/basics/values/value-tests.ts";
import { triangleCount, type IndexedMesh } from "#foundation/geometry/triangles/indexed-mesh.ts";
import { placedMesh } from "#foundation/model/reference-mesh/display-body.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import { documentStore } from "#store/document/document-store.ts";
import { notify } from "#store/notices.ts";
import { isFeatureTool } from "#store/tools/active-tool.ts";
import type { DraftPick } from "#store/tools/draft-pick.ts";
import { acceptDraftPick } from "#store/tools/draft-tools.ts";
import type { ViewportClickContext } from "#view/extensions/viewport-clicks.ts";

import { knownOf } from "./mesh-datums.ts";
import type { FindingKind, Findings } from "./survey-mesh.ts";

/** The part of a worker that is used, so that tests can play it. */
export type SurveyWorker = Pick<Worker, "postMessage" | "addEventListener" | "terminate">;

interface Survey {
  readonly triangles: IndexedMesh;
  readonly kind: FindingKind;
}

/** Smaller meshes are surveyed at the click. */
const MOST_TRIANGLES_AT_ONCE = 5000;

/** Has a worker survey large meshes, one after another, for as long as a tool waits for a click on one. */
export class BackgroundSurveys {
  readonly #createWorker: () => SurveyWorker;
  #running: (Survey & { readonly worker: SurveyWorker }) | null = null;
  #held: Extract<DraftPick, { readonly kind: "mesh" }> | null = null;
  #hasFailed = false;

  constructor(createWorker: () => SurveyWorker) {
    this.#createWorker = createWorker;
  }

  /** Answers the function that ends it. */
  followTool(): () => void {
    return documentStore.subscribe(() => this.#update());
  }

  /** What an agent's plane or axis needs of a large mesh; when no worker can tell, completing it does the work. */
  async prepare(definition: unknown): Promise<void> {
    const { kind, mesh } = fieldsOf(definition);
    const sought = kind === "meshFacet" ? "facets" : kind === "meshCylinder" ? "cylinders" : null;
    const { referenceMeshes } = documentStore.getState();
    const named = referenceMeshes.find(({ id }) => isRecord(mesh) && id === mesh.meshId);
    const triangles = named && placedMesh(named);
    if (!sought || !triangles || !takesLong(triangles, sought)) return;
    await new Promise<void>((resolve) => {
      const worker = this.#start({ triangles, kind: sought }, () => {
        worker.terminate();
        resolve();
      });
    });
  }

  /** Keeps a click on a mesh that isn't surveyed yet, and gives it to the tool afterwards. */
  holdClick({ state, item, ray }: Pick<ViewportClickContext, "state" | "item" | "ray">): boolean {
    const isEarly = item?.kind === "mesh" && this.#due(state, item.meshId) !== null;
    const through = isEarly && ray();
    this.#held = through ? { ...item, ray: through } : null;
    if (!this.#held) return false;
    notify("The mesh is still being examined; the click counts once that is done.");
    this.#update();
    return true;
  }

  /** What is still to be surveyed, of one mesh or of any. */
  #due({ activeTool, referenceMeshes }: DocumentState, meshId?: string): Survey | null {
    const mode = isFeatureTool(activeTool) && activeTool.draft.mode;
    if (this.#hasFailed || (mode !== "meshFacet" && mode !== "meshCylinder")) return null;
    const kind = mode === "meshFacet" ? "facets" : "cylinders";
    const triangles = referenceMeshes
      .filter(({ id, hidden }) => !hidden && id === (meshId ?? id))
      .map(placedMesh)
      .find((placed) => takesLong(placed, kind));
    return triangles ? { triangles, kind } : null;
  }

  #update(): void {
    const state = documentStore.getState();
    const clicked = this.#held && this.#due(state, this.#held.meshId);
    if (!clicked) this.#held = null;
    const due = clicked ?? this.#due(state);
    if (due?.triangles === this.#running?.triangles && due?.kind === this.#running?.kind) return;
    this.#running?.worker.terminate();
    this.#running = due && { ...due, worker: this.#start(due, () => this.#goOn()) };
  }

  #start({ triangles, kind }: Survey, onEnd: () => void): SurveyWorker {
    const worker = this.#createWorker();
    worker.addEventListener("message", ({ data }: MessageEvent<Findings>) => {
      knownOf(triangles)[kind] = data;
      onEnd();
    });
    // From then on the click does the work itself.
    worker.addEventListener("error", () => {
      this.#hasFailed = true;
      onEnd();
    });
    worker.postMessage({ positions: triangles.positions, indices: triangles.indices, kind });
    return worker;
  }

  #goOn(): void {
    const state = documentStore.getState();
    const held = this.#held;
    if (held && !this.#due(state, held.meshId)) {
      state.updateFeatureDraft((draft, evaluation) => acceptDraftPick(draft, held, evaluation));
    }
    this.#update();
  }
}

const takesLong = (triangles: IndexedMesh, kind: FindingKind): boolean =>
  triangleCount(triangles) > MOST_TRIANGLES_AT_ONCE && !knownOf(triangles)[kind];

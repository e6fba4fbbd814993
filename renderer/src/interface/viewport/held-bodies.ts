import { rememberLast } from "#foundation/basics/values/remember-last.ts";
import { LargeMeshes } from "#view/mesh/large-meshes.ts";
import { bodiesWithDrawnMesh } from "#view/scene/bodies/shown-bodies.ts";
import type { DocumentScene } from "#view/scene/document-scene.ts";

type ShownBodies = Pick<DocumentScene, "bodies" | "ghostBodies">;

/** After this time the new bodies are shown as they are. */
const LONGEST_WAIT_MS = 400;
const MARGIN_MS = 20;

/** Its worker starts with the first large mesh, and stays. */
const largeMeshes = new LargeMeshes(
  () => new Worker(new URL("../../view/meshPrep.worker.ts", import.meta.url), { type: "module" }),
);

/** Keeps the former bodies in the picture while a worker prepares large new ones, so that no frame waits for them. */
export class HeldBodies {
  readonly #redraw: () => void;
  readonly #drawn = rememberLast(bodiesWithDrawnMesh);
  #last: ShownBodies | null = null;
  #waitingSince: number | null = null;
  #timer: ReturnType<typeof setTimeout> | undefined;

  constructor(redraw: () => void) {
    this.#redraw = redraw;
  }

  shown({ bodies, ghostBodies }: ShownBodies, now: number): ShownBodies {
    const isReady = largeMeshes.prepare([...this.#drawn(bodies), ...ghostBodies], this.#redraw);
    if (isReady) this.#waitingSince = null;
    else if (this.#waitingSince === null) {
      this.#waitingSince = now;
      clearTimeout(this.#timer);
      this.#timer = setTimeout(this.#redraw, LONGEST_WAIT_MS + MARGIN_MS);
    }
    const isWaiting = this.#waitingSince !== null && now - this.#waitingSince < LONGEST_WAIT_MS;
    if (!isWaiting || !this.#last) this.#last = { bodies, ghostBodies };
    return this.#last;
  }

  dispose(): void {
    clearTimeout(this.#timer);
  }
}

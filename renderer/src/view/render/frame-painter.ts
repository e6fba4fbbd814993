/*
 * Paints one frame into a target in a fixed order. The shadow map and the depth image are prepared
 * first, since later passes read them; then the target is cleared and the surfaces, section caps,
 * underlay, contact shadow and flat batches follow, each over what is there already. The two
 * helpers live as long as the painter and are released by `dispose`.
 */
import type { RenderFrame } from "./frame.ts";
import { OPAQUE } from "./graphics/draw-state.ts";
import type { Graphics } from "./graphics/graphics.ts";
import { bindTarget, type RenderTarget } from "./graphics/render-target.ts";
import { drawBatchList } from "./passes/batch-list.ts";
import { drawCaps } from "./passes/caps.ts";
import { ContactShadows } from "./passes/contact-shadow.ts";
import { drawLitBatches } from "./passes/lit.ts";
import { OcclusionDepth } from "./passes/occlusion-depth.ts";
import { setView } from "./passes/view.ts";

/** Draws a frame anew from its records; nothing of it is kept but depth images that later frames may use again. */
export class FramePainter {
  readonly #graphics: Graphics;
  readonly #occlusion: OcclusionDepth;
  readonly #shadows: ContactShadows;

  constructor(graphics: Graphics) {
    this.#graphics = graphics;
    this.#occlusion = new OcclusionDepth(graphics);
    this.#shadows = new ContactShadows(graphics);
  }

  get hasShadowMap(): boolean {
    return this.#shadows.hasMap;
  }

  /** Answers whether creases were darkened. */
  paint(frame: RenderFrame, target: RenderTarget): boolean {
    const { caps, shadow, underlay = [] } = frame;
    // Null without a shadow in the frame, and then the shadow pass below is skipped too.
    const shadowMap = shadow ? this.#shadows.update(shadow) : null;
    setView(this.#graphics, frame, target);
    // Has to come before the lit batches, which take the image; null means that no creases are
    // darkened.
    const depthImage = this.#occlusion.draw(frame, target);

    this.#clear(frame, target);
    drawLitBatches(this.#graphics, frame, target, depthImage);
    // Caps fill what the section opens, so they are left out while the section is off.
    if (caps && frame.clip.enabled) drawCaps(this.#graphics, frame, caps);
    drawBatchList(this.#graphics, frame, underlay, false);
    if (shadow && shadowMap) this.#shadows.draw(frame, shadow, shadowMap);
    drawBatchList(this.#graphics, frame, frame.flat, true);
    return depthImage !== null;
  }

  /**
   * Releases only what the painter created; the `Graphics` was handed in and stays usable.
   */
  dispose(): void {
    this.#occlusion.dispose();
    this.#shadows.dispose();
  }

  #clear({ background: [red, green, blue] }: RenderFrame, target: RenderTarget): void {
    const { gl, states } = this.#graphics;
    bindTarget(gl, target);
    // WebGL clears only what the current write masks let through, so the state is set before the
    // clear.
    states.use(OPAQUE);
    // A transparent target starts with an alpha of 0, and the frame's background isn't used.
    if (target.transparent) gl.clearColor(0, 0, 0, 0);
    else gl.clearColor(red, green, blue, 1);
    gl.clear(gl.COLOR_BUFFER_BIT | gl.DEPTH_BUFFER_BIT | gl.STENCIL_BUFFER_BIT);
  }
}

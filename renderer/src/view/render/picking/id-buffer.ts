/*
 * Renders ids and depth codes side by side into a framebuffer off the screen, and only on demand.
 * Showing a view merely stores it and marks the picture as stale; asking for the picture replaces
 * a target of the wrong size and redraws if needed. A redraw first prepares the programs and line
 * data that the batches share, then draws the batches marked as under, then the others in their
 * given order. Readers use the target that `upToDate` answers, which is valid until the size
 * changes.
 */
import type { CutPickBatch, LinePickBatch, MeshPickBatch, PickBatch, PlainPickBatch } from "../frame.ts";
import { OPAQUE, type DrawState } from "../graphics/draw-state.ts";
import type { Graphics } from "../graphics/graphics.ts";
import { bindTarget } from "../graphics/render-target.ts";
import { IDENTITY, INPUT } from "../graphics/vertex-feed.ts";
import { drawWhereOpened, planeTriangles } from "../passes/caps.ts";
import { setClipUniforms } from "../shaders/clip-plane.ts";

import { samePickView, type PickView } from "./pick-view.ts";

interface IdTarget {
  readonly framebuffer: WebGLFramebuffer;
  readonly ids: WebGLTexture;
  /** Codes of the depths of what the ids name; the alpha is 0 where there is no surface. */
  readonly depths: WebGLTexture;
  /**
   * Carries the stencil as well, without which cuts couldn't be limited to the opened bodies.
   */
  readonly depthBuffer: WebGLRenderbuffer;
  readonly width: number;
  readonly height: number;
}

/**
 * Tested but leaves no depth, so that what is drawn later can still take the pixel from behind it.
 */
const UNDER: DrawState = { ...OPAQUE, writeDepth: false };
/**
 * Wins over whatever was drawn before it, and doesn't keep later batches from covering it.
 */
const ON_TOP: DrawState = { ...OPAQUE, depth: "off", writeDepth: false };
const LIFTED: DrawState = { ...OPAQUE, shift: "towards" };

/** Edges should be easier to hit than the faces beside them. */
const LINE_BIAS_FACTOR = 3;

/** An unseen picture of the pick ids, drawn only when somebody asks what lies under the pointer. */
export class IdBuffer {
  readonly #graphics: Graphics;
  #view: PickView | null = null;
  #isStale = true;
  #target: IdTarget | null = null;
  passes = 0;

  constructor(graphics: Graphics) {
    this.#graphics = graphics;
  }

  /** Keeps the picture when the new view would give the same one. */
  show(view: PickView): void {
    // Staleness only ever gets set here, never taken back: a view equal to the last one mustn't
    // hide that an earlier change is still undrawn.
    if (!this.#view || !samePickView(this.#view, view)) this.#isStale = true;
    this.#view = view;
  }

  /** The picture at the size of the canvas; null before the first view. */
  upToDate(): IdTarget | null {
    if (!this.#view) return null;
    const { gl } = this.#graphics;
    // A canvas without a size would ask for textures of size 0, which WebGL refuses.
    const [width, height] = [Math.max(1, gl.drawingBufferWidth), Math.max(1, gl.drawingBufferHeight)];
    let target = this.#target;
    if (target?.width !== width || target.height !== height) {
      this.#deleteTarget();
      target = createIdTarget(gl, width, height);
      this.#target = target;
      // The new textures are empty, even if the view is the same.
      this.#isStale = true;
    }
    if (this.#isStale) this.#draw(this.#view, target);
    // Only after drawing, so that a redraw that throws is tried again.
    this.#isStale = false;
    return target;
  }

  dispose(): void {
    this.#deleteTarget();
  }

  /**
   * Leaves the field as it is; `upToDate` puts the new target there right away.
   */
  #deleteTarget(): void {
    const { gl } = this.#graphics;
    if (!this.#target) return;
    gl.deleteFramebuffer(this.#target.framebuffer);
    gl.deleteTexture(this.#target.ids);
    gl.deleteTexture(this.#target.depths);
    gl.deleteRenderbuffer(this.#target.depthBuffer);
  }

  #draw(view: PickView, target: IdTarget): void {
    const { gl, programs, states, floats } = this.#graphics;
    this.passes += 1;
    bindTarget(gl, target);
    // Clearing reaches only the enabled attachments, so both must be on, or old depth codes would
    // stay.
    gl.drawBuffers([gl.COLOR_ATTACHMENT0, gl.COLOR_ATTACHMENT1]);
    states.use(OPAQUE);
    // Zero also gives the depth codes the alpha that means no surface.
    gl.clearColor(0, 0, 0, 0);
    gl.clear(gl.COLOR_BUFFER_BIT | gl.DEPTH_BUFFER_BIT | gl.STENCIL_BUFFER_BIT);
    // `solid` is among them because cuts count a body's surfaces with it. The visible passes share
    // it, so they have to set their own view again afterwards.
    for (const program of [programs.pickMesh, programs.pickLine, programs.pickPlain, programs.solid]) {
      program.use();
      program.matrix("uViewProj", view.viewProj);
      setClipUniforms(program, view.clip);
    }
    // The data of all line batches goes up together before the first draw; `#drawLines` then binds
    // the same arrays.
    floats.clearStaged();
    for (const batch of view.batches) {
      if (batch.kind !== "lines") continue;
      floats.stage(batch.segments);
      floats.stage(batch.localIndex);
    }
    floats.uploadStaged();
    // Batches that lie under write their id but no depth code, so such a pixel can name something
    // and still have no surface.
    gl.drawBuffers([gl.COLOR_ATTACHMENT0, gl.NONE]);
    for (const batch of view.batches) if (isUnder(batch)) this.#drawBatch(batch, view, target);
    // The choice of attachments belongs to the framebuffer and would otherwise last for all
    // remaining batches.
    gl.drawBuffers([gl.COLOR_ATTACHMENT0, gl.COLOR_ATTACHMENT1]);
    for (const batch of view.batches) if (!isUnder(batch)) this.#drawBatch(batch, view, target);
    gl.bindFramebuffer(gl.FRAMEBUFFER, null);
  }

  #drawBatch(batch: PickBatch, view: PickView, target: IdTarget): void {
    if (batch.kind === "mesh") this.#drawMesh(batch);
    else if (batch.kind === "cut") this.#drawCut(batch);
    else if (batch.kind === "lines") this.#drawLines(batch, view, target);
    else this.#drawPlain(batch, view);
  }

  #drawMesh(batch: MeshPickBatch): void {
    const { programs, states, vertices } = this.#graphics;
    // A lifted batch writes depth even when it is see-through.
    if (batch.lift) states.use(LIFTED);
    else states.use(batch.seeThrough ? UNDER : OPAQUE);
    programs.pickMesh.use();
    programs.pickMesh.id("uBase", batch.baseId);
    vertices.input(INPUT.position, 3, batch.positions);
    vertices.input(INPUT.local, 1, batch.localIndex);
    vertices.place(batch);
    vertices.drawMesh(batch.indices);
  }

  #drawCut(batch: CutPickBatch): void {
    const graphics = this.#graphics;
    const { programs, states, vertices } = graphics;
    // `drawWhereOpened` expects this program in use and sets its values before it calls back.
    programs.solid.use();
    drawWhereOpened(graphics, batch, () => {
      const positions = planeTriangles(batch.plane);
      // Counting the surfaces has left another state and program in use, so both are chosen anew
      // inside the callback.
      states.use(OPAQUE);
      programs.pickPlain.use();
      // The cap lies in the section plane itself, where clipping could eat it away by rounding.
      programs.pickPlain.flag("uClipEnabled", false);
      programs.pickPlain.id("uId", batch.id);
      vertices.input(INPUT.position, 3, positions);
      vertices.drawVertices(positions.length / 3);
    });
  }

  #drawLines(batch: LinePickBatch, { clip, pxScale, lineBias }: PickView, { width, height }: IdTarget): void {
    const { programs, states, vertices, floats } = this.#graphics;
    const { pickLine } = programs;
    const { onTop = false } = batch;
    if (onTop) states.use(ON_TOP);
    else states.use(batch.seeThrough ? UNDER : OPAQUE);
    pickLine.use();
    // What is on top is shown whole, whatever the section cuts.
    pickLine.flag("uClipEnabled", clip.enabled && !onTop);
    pickLine.pair("uViewportPx", width, height);
    pickLine.number("uWidthPx", batch.widthPx * pxScale);
    pickLine.number("uDepthBias", LINE_BIAS_FACTOR * lineBias);
    pickLine.id("uBase", batch.baseId);
    pickLine.matrix("uModel", batch.model ?? IDENTITY);
    pickLine.integer("uStart", floats.bind(batch.segments, 0));
    // Matches the 1 with which the local indices are bound on the next line; the segments take 0.
    pickLine.integer("uLocal", 1);
    pickLine.integer("uLocalStart", floats.bind(batch.localIndex, 1));
    // Six numbers make a segment and six vertices draw it: 20 numbers give 3 segments and 18
    // vertices.
    vertices.drawVertices(6 * Math.floor(batch.segments.length / 6));
  }

  #drawPlain(batch: PlainPickBatch, { clip }: PickView): void {
    const { programs, states, vertices } = this.#graphics;
    const { onTop = false, under = false } = batch;
    if (onTop) states.use(ON_TOP);
    else states.use(under ? UNDER : OPAQUE);
    programs.pickPlain.use();
    programs.pickPlain.flag("uClipEnabled", clip.enabled && !onTop);
    programs.pickPlain.id("uId", batch.id);
    vertices.input(INPUT.position, 3, batch.positions);
    vertices.drawVertices(batch.positions.length / 3, batch.mode);
  }
}

/**
 * Only plain batches, which have no kind, can lie under the others.
 */
const isUnder = (batch: PickBatch): boolean => batch.kind === undefined && batch.under === true;

function createIdTarget(gl: WebGL2RenderingContext, width: number, height: number): IdTarget {
  const framebuffer = gl.createFramebuffer();
  gl.bindFramebuffer(gl.FRAMEBUFFER, framebuffer);
  // Attaches to the framebuffer that is bound at the time, so it must run after the binding above.
  const attach = (point: GLenum): WebGLTexture => {
    const texture = gl.createTexture();
    gl.bindTexture(gl.TEXTURE_2D, texture);
    gl.texStorage2D(gl.TEXTURE_2D, 1, gl.RGBA8, width, height);
    // Ids and depth codes mustn't be mixed: the mean of two ids would name a third thing.
    gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MIN_FILTER, gl.NEAREST);
    gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MAG_FILTER, gl.NEAREST);
    gl.framebufferTexture2D(gl.FRAMEBUFFER, point, gl.TEXTURE_2D, texture, 0);
    gl.bindTexture(gl.TEXTURE_2D, null);
    return texture;
  };
  const ids = attach(gl.COLOR_ATTACHMENT0);
  const depths = attach(gl.COLOR_ATTACHMENT1);
  const depthBuffer = gl.createRenderbuffer();
  gl.bindRenderbuffer(gl.RENDERBUFFER, depthBuffer);
  gl.renderbufferStorage(gl.RENDERBUFFER, gl.DEPTH24_STENCIL8, width, height);
  gl.framebufferRenderbuffer(gl.FRAMEBUFFER, gl.DEPTH_STENCIL_ATTACHMENT, gl.RENDERBUFFER, depthBuffer);
  return { framebuffer, ids, depths, depthBuffer, width, height };
}

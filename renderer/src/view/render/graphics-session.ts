/*
 * Builds one shared Graphics on a WebGL2 context, and around it the painter, the id buffer, the
 * depth readers and the distance images. Each depth reader gets a callback that binds its source:
 * one reads the id buffer directly, the other goes through the coarse depths, which take the id
 * buffer too. The fields are set once, so another context needs another session.
 */
import { FramePainter } from "./frame-painter.ts";
import { Graphics } from "./graphics/graphics.ts";
import { DistanceImages } from "./images/distance-image.ts";
import { CoarseDepths } from "./picking/coarse-depths.ts";
import { DepthRead } from "./picking/depth-read.ts";
import { bindDepthWindow } from "./picking/depth-window.ts";
import { IdBuffer } from "./picking/id-buffer.ts";
import type { CoarseDepthMap, DepthWindow } from "./picking/pick-depths.ts";

/** Everything that lives in the graphics memory, and is gone when the context is lost. */
export class GraphicsSession {
  readonly graphics: Graphics;
  readonly painter: FramePainter;
  readonly idBuffer: IdBuffer;
  readonly depthWindow: DepthRead<[x: number, y: number, half: number], Omit<DepthWindow, "z">>;
  readonly coarseDepths: DepthRead<[block: number], Omit<CoarseDepthMap, "z">>;
  readonly distances: DistanceImages;
  readonly #coarse: CoarseDepths;

  constructor(gl: WebGL2RenderingContext) {
    const graphics = new Graphics(gl);
    const idBuffer = new IdBuffer(graphics);
    const coarse = new CoarseDepths(graphics);
    this.graphics = graphics;
    this.painter = new FramePainter(graphics);
    this.idBuffer = idBuffer;
    this.depthWindow = new DepthRead(gl, (...square) => bindDepthWindow(gl, idBuffer, square));
    this.coarseDepths = new DepthRead(gl, (block) => coarse.bind(idBuffer, block));
    this.distances = new DistanceImages(graphics);
    this.#coarse = coarse;
  }

  /**
   * What uses something goes before what it uses: the readers before the coarse depths and the id
   * buffer that their callbacks bind, and the shared graphics last.
   */
  dispose(): void {
    this.distances.dispose();
    this.coarseDepths.dispose();
    this.depthWindow.dispose();
    this.#coarse.dispose();
    this.idBuffer.dispose();
    this.painter.dispose();
    this.graphics.dispose();
  }
}

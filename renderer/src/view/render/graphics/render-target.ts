export interface RenderTarget {
  /** Null is the canvas. */
  readonly framebuffer: WebGLFramebuffer | null;
  /** In device pixels. */
  readonly width: number;
  readonly height: number;
  /** Leaves out the background. */
  readonly transparent?: boolean;
}

export function bindTarget(gl: WebGL2RenderingContext, { framebuffer, width, height }: RenderTarget): void {
  gl.bindFramebuffer(gl.FRAMEBUFFER, framebuffer);
  gl.viewport(0, 0, width, height);
}

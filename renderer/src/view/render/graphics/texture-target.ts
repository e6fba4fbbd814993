/*
 * Allocates a texture of one level and a framebuffer that draws into it, so that one pass can
 * render what later shaders sample. The content picks format, filter and attachment point
 * together, and a pair that the driver refuses is freed before null comes back.
 */
import type { RenderTarget } from "./render-target.ts";

/** A picture for shaders to read: of colours, or of depths alone. */
export interface TextureTarget extends RenderTarget {
  readonly framebuffer: WebGLFramebuffer;
  readonly texture: WebGLTexture;
}

/** Null when the graphics driver can't draw into such a picture; leaves it bound. */
export function createTextureTarget(
  gl: WebGL2RenderingContext,
  content: "colours" | "depths",
  width: number,
  height: number,
): TextureTarget | null {
  const isDepth = content === "depths";
  const target = { framebuffer: gl.createFramebuffer(), texture: gl.createTexture(), width, height };
  gl.bindTexture(gl.TEXTURE_2D, target.texture);
  gl.texStorage2D(gl.TEXTURE_2D, 1, isDepth ? gl.DEPTH_COMPONENT24 : gl.RGBA8, width, height);
  // Plain reads of a depth texture with LINEAR would find it incomplete, so depths take the
  // nearest texel.
  const filter = isDepth ? gl.NEAREST : gl.LINEAR;
  gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MIN_FILTER, filter);
  gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MAG_FILTER, filter);
  gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_WRAP_S, gl.CLAMP_TO_EDGE);
  gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_WRAP_T, gl.CLAMP_TO_EDGE);
  gl.bindTexture(gl.TEXTURE_2D, null);
  gl.bindFramebuffer(gl.FRAMEBUFFER, target.framebuffer);
  const point = isDepth ? gl.DEPTH_ATTACHMENT : gl.COLOR_ATTACHMENT0;
  gl.framebufferTexture2D(gl.FRAMEBUFFER, point, gl.TEXTURE_2D, target.texture, 0);
  if (isDepth) {
    // No colour is attached here, so drawing and reading of colours are switched off for this
    // framebuffer.
    gl.drawBuffers([gl.NONE]);
    gl.readBuffer(gl.NONE);
  }
  if (gl.checkFramebufferStatus(gl.FRAMEBUFFER) === gl.FRAMEBUFFER_COMPLETE) return target;
  deleteTextureTarget(gl, target);
  return null;
}

/**
 * Null is allowed, as WebGL ignores it; deleting the bound framebuffer puts the default one back.
 */
export function deleteTextureTarget(gl: WebGL2RenderingContext, target: TextureTarget | null): void {
  gl.deleteFramebuffer(target?.framebuffer ?? null);
  gl.deleteTexture(target?.texture ?? null);
}

/** An image of depths alone, which shaders read. */
export interface DepthTarget {
  readonly framebuffer: WebGLFramebuffer;
  readonly texture: WebGLTexture;
  readonly width: number;
  readonly height: number;
}

/** Null when the graphics driver can't draw into such an image. */
export function createDepthTarget(gl: WebGL2RenderingContext, width: number, height: number): DepthTarget | null {
  const target = { framebuffer: gl.createFramebuffer(), texture: gl.createTexture(), width, height };
  gl.bindTexture(gl.TEXTURE_2D, target.texture);
  // This storage can't be resized, so another size needs a new target.
  gl.texStorage2D(gl.TEXTURE_2D, 1, gl.DEPTH_COMPONENT24, width, height);
  // Without a comparison mode, a depth texture with linear filtering is incomplete and can't be
  // sampled, so both filters are NEAREST.
  gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MIN_FILTER, gl.NEAREST);
  gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MAG_FILTER, gl.NEAREST);
  gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_WRAP_S, gl.CLAMP_TO_EDGE);
  gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_WRAP_T, gl.CLAMP_TO_EDGE);
  gl.bindTexture(gl.TEXTURE_2D, null);
  gl.bindFramebuffer(gl.FRAMEBUFFER, target.framebuffer);
  gl.framebufferTexture2D(gl.FRAMEBUFFER, gl.DEPTH_ATTACHMENT, gl.TEXTURE_2D, target.texture, 0);
  // There is no colour attachment, so colour output and reading are turned off for this
  // framebuffer.
  gl.drawBuffers([gl.NONE]);
  gl.readBuffer(gl.NONE);
  // On success the new framebuffer stays bound, so a caller must bind its own target before it
  // draws elsewhere.
  if (gl.checkFramebufferStatus(gl.FRAMEBUFFER) === gl.FRAMEBUFFER_COMPLETE) return target;
  deleteDepthTarget(gl, target);
  return null;
}

/**
 * Takes null, as a failed creation returns it; WebGL ignores the deletion of null.
 */
export function deleteDepthTarget(gl: WebGL2RenderingContext, target: DepthTarget | null): void {
  gl.deleteFramebuffer(target?.framebuffer ?? null);
  gl.deleteTexture(target?.texture ?? null);
}

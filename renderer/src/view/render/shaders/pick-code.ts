/** For fragment shaders of the id pass: what the pixel shows, and its depth in 24 bits with an alpha of 1. */
export const PICK_CODE = `
layout(location = 0) out vec4 outId;
layout(location = 1) out vec4 outDepth;

vec3 lowBytes(uint value) {
  return vec3(value & 255u, (value >> 8) & 255u, (value >> 16) & 255u) / 255.0;
}

void writePick(uint id) {
  outId = vec4(lowBytes(id), float(id >> 24) / 255.0);
  // Rounding may reach 2^24 on the far plane, which would read as the nearest depth of all.
  uint depth = min(uint(clamp(gl_FragCoord.z, 0.0, 1.0) * 16777215.0 + 0.5), 16777215u);
  outDepth = vec4(lowBytes(depth), 1.0);
}`;

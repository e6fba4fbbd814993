/*
 * Approximates a lit ball with two CSS gradients, a white highlight laid over a body that darkens
 * towards its rim.
 */
import type { CSSProperties } from "react";

import type { Material } from "#foundation/model/materials/material.ts";

/** A ball of the material under a lamp at its upper left. */
export function materialBallStyle({ color, roughness, metallic, transmission }: Material): CSSProperties {
  // Roughness dims and widens the highlight: 0 gives 0.85 within 10%, 1 gives 0.25 within 40%.
  const shine = (0.85 - 0.6 * roughness).toFixed(2);
  const spread = Math.round(10 + 30 * roughness);
  const shade = metallic > 0.5 ? 0.55 : 0.3;
  const highlight = `radial-gradient(circle at 35% 30%, rgb(255 255 255 / ${shine}), transparent ${spread}%)`;
  const body = `radial-gradient(circle, ${color} 55%, color-mix(in srgb, ${color}, #000000 ${100 * shade}%))`;
  return { background: `${highlight}, ${body}`, opacity: transmission > 0 ? 0.75 : 1 };
}

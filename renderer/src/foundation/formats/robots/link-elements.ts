import { hexToRgb01 } from "../hex-colour.ts";
import { formatXmlVector } from "../xml/xml-number.ts";

import type { MassProperties, RobotLink } from "./robot-model.ts";

export type LinkMeshFormat = "stl" | "dae" | "glb";

/** Where the package holds the mesh of a link; null for a link without bodies. */
export const linkMeshPath = ({ name, bodyIds }: RobotLink, format: LinkMeshFormat): string | null =>
  bodyIds.length > 0 ? `meshes/${name}.${format}` : null;

/** Grey without a colour. */
export const hexToRgbaText = (colour: string | null): string => formatXmlVector([...hexToRgb01(colour ?? ""), 1], 4);

/** For links that are nothing: simulators drop a link without mass, or of a milligram, with all that hangs on it. */
export const HELPER_MASS: MassProperties = {
  mass: 1e-5,
  com: [0, 0, 0],
  inertia: { ixx: 1e-12, iyy: 1e-12, izz: 1e-12, ixy: 0, ixz: 0, iyz: 0 },
};

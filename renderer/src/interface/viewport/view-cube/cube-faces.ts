import { vecAdd, vecDot, vecNormalize, vecScale, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { cameraBasis, viewDirection, type CameraPose } from "#foundation/viewing/camera/camera-pose.ts";
import type { StandardView } from "#foundation/viewing/camera/standard-views.ts";

export interface CubeFace {
  readonly name: Exclude<StandardView, "iso">;
  readonly label: string;
  readonly normal: Vec3;
  /** What points right and up in the picture when the face is looked at. */
  readonly right: Vec3;
  readonly up: Vec3;
}

export const CUBE_FACES: readonly CubeFace[] = [
  { name: "front", label: "Front", normal: [0, -1, 0], right: [1, 0, 0], up: [0, 0, 1] },
  { name: "back", label: "Back", normal: [0, 1, 0], right: [-1, 0, 0], up: [0, 0, 1] },
  { name: "right", label: "Right", normal: [1, 0, 0], right: [0, 1, 0], up: [0, 0, 1] },
  { name: "left", label: "Left", normal: [-1, 0, 0], right: [0, -1, 0], up: [0, 0, 1] },
  { name: "top", label: "Top", normal: [0, 0, 1], right: [1, 0, 0], up: [0, 1, 0] },
  { name: "bottom", label: "Bottom", normal: [0, 0, -1], right: [1, 0, 0], up: [0, -1, 0] },
];

/** One of the nine cells of a face: −1, 0 or 1 to the right and up. */
export interface CubeCell {
  readonly column: number;
  readonly row: number;
}

/** Row by row from the top left. */
export const CUBE_CELLS: readonly CubeCell[] = [1, 0, -1].flatMap((row) =>
  [-1, 0, 1].map((column) => ({ column, row })),
);

const towards = ({ normal, right, up }: CubeFace, { column, row }: CubeCell): Vec3 =>
  vecAdd(normal, vecAdd(vecScale(right, column), vecScale(up, row)));

/** Where the eye stands after a click on the cell. */
export const cellDirection = (face: CubeFace, cell: CubeCell): Vec3 => vecNormalize(towards(face, cell));

const faceTowards = (side: Vec3): CubeFace | undefined => CUBE_FACES.find(({ normal }) => vecDot(normal, side) === 1);

/** The neighbours of a face meet at its border cells: "Front Top Right corner view". */
export function cellLabel(face: CubeFace, cell: CubeCell): string {
  const names = [
    face.label,
    faceTowards(vecScale(face.up, cell.row))?.label,
    faceTowards(vecScale(face.right, cell.column))?.label,
    cell.row !== 0 && cell.column !== 0 && "corner",
    (cell.row === 0) !== (cell.column === 0) && "edge",
    "view",
  ];
  return names.filter(Boolean).join(" ");
}

/** Half the edge of the cube, and how far in front of it the viewer stands, in pixels before it is scaled. */
const HALF = 48;
export const CUBE_PERSPECTIVE_PX = 500;

export interface PlacedFace {
  readonly face: CubeFace;
  /** For `matrix3d`, whose y grows downwards. */
  readonly matrix: readonly number[];
  readonly visible: boolean;
  /** Towards the viewer. */
  readonly depth: number;
}

/** How the faces stand in the picture. */
export function placeFaces(pose: CameraPose): readonly PlacedFace[] {
  const { right, up, back } = cameraBasis(pose);
  const onPage = (vector: Vec3): Vec3 => [vecDot(vector, right), -vecDot(vector, up), vecDot(vector, back)];
  return CUBE_FACES.map((face) => {
    const normal = onPage(face.normal);
    const middle = vecScale(normal, HALF);
    const toViewer: Vec3 = [-middle[0], -middle[1], CUBE_PERSPECTIVE_PX - middle[2]];
    const [across, down] = [onPage(face.right), onPage(vecScale(face.up, -1))];
    return {
      face,
      matrix: [...across, 0, ...down, 0, ...normal, 0, ...middle, 1],
      visible: vecDot(toViewer, normal) > 1e-6,
      depth: middle[2],
    };
  });
}

/** Looks straight at a face, give or take half a degree. */
export const isFacingCube = (pose: CameraPose): boolean =>
  CUBE_FACES.some(({ normal }) => vecDot(normal, viewDirection(pose)) > Math.cos(Math.PI / 360));

import { scanFaces } from "./face-records.ts";
import { withSeamsOfRings } from "./seams-of-rings.ts";
import { withSurfacesFromSeams } from "./surfaces-from-seams.ts";
import { withoutBallSeams } from "./without-ball-seams.ts";

/** The file with all whole round faces closed by a seam, where the angles of their surfaces start. */
export function withSoundSeams(asWritten: string): string {
  if (!/(?:CYLINDRICAL|CONICAL|SPHERICAL|TOROIDAL)_SURFACE/u.test(asWritten)) return asWritten;
  const text = withoutBallSeams(asWritten);
  const scan = scanFaces(text);
  const closed = withSeamsOfRings(text, scan);
  if (closed === undefined) return withSurfacesFromSeams(text, scan) ?? text;
  return withSurfacesFromSeams(closed, scanFaces(closed)) ?? closed;
}

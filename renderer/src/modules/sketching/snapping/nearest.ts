/** In millimetres: what solved places differ by. */
const SAME_PLACE = 1e-6;

/** The candidate with the least distance within the radius; of equal ones the first. */
export function nearestWithin<Candidate>(
  candidates: Iterable<Candidate>,
  radius: number,
  distanceOf: (candidate: Candidate) => number,
): Candidate | undefined {
  let nearest: Candidate | undefined;
  let least = Infinity;
  for (const candidate of candidates) {
    const distance = distanceOf(candidate);
    if (distance <= radius && distance < least - SAME_PLACE) [nearest, least] = [candidate, distance];
  }
  return nearest;
}

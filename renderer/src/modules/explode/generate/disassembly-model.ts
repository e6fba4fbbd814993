import { joinBounds } from "#foundation/model/evaluation/join-bounds.ts";
import type { Bounds } from "#foundation/model/evaluation/visible-bounds.ts";
import type { ExplodeUnit } from "#foundation/model/explode/scene/explode-scene.ts";

/** What is taken apart. */
export interface DisassemblyModel {
  readonly units: readonly ExplodeUnit[];
  /** Stays in place. */
  readonly datum: ExplodeUnit;
  readonly bounds: Bounds;
  /** Between parts that are apart. */
  readonly gap: number;
  /** The sub-assembly that a part comes out of, once that has left; the others come off the model itself. */
  readonly holders: ReadonlyMap<ExplodeUnit, ExplodeUnit>;
}

export const carries = (carrier: ExplodeUnit, unit: ExplodeUnit): boolean =>
  carrier !== unit && unit.ownBodyIds.every((id) => carrier.bodyIds.includes(id));

export const carriesOthers = ({ bodyIds, ownBodyIds }: ExplodeUnit): boolean => bodyIds.length > ownBodyIds.length;

/** Around the part and all that it carries. */
export const movingBounds = (unit: ExplodeUnit, units: readonly ExplodeUnit[]): Bounds =>
  joinBounds([unit, ...units.filter((other) => carries(unit, other))].map(({ bounds }) => bounds)) ?? unit.bounds;

/** Whatever carries the datum stays with it. */
export const leavingUnits = (units: readonly ExplodeUnit[], datum: ExplodeUnit): readonly ExplodeUnit[] =>
  units.filter((unit) => unit !== datum && !carries(unit, datum));

/** Of several, one inside the other, the innermost. */
export function holdersOf(units: readonly ExplodeUnit[], datum: ExplodeUnit): DisassemblyModel["holders"] {
  const carriers = leavingUnits(units, datum)
    .filter(carriesOthers)
    .toSorted((a, b) => a.bodyIds.length - b.bodyIds.length);
  return new Map(
    units.flatMap((unit) => {
      const holder = carriers.find((carrier) => carries(carrier, unit));
      return holder ? [[unit, holder] as const] : [];
    }),
  );
}

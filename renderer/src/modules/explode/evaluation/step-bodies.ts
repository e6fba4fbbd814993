import { componentRefKey } from "#foundation/model/assembly/component-ref.ts";
import type { ExplodeView } from "#foundation/model/explode/explode-view.ts";
import type { ExplodeScene, ExplodeUnit } from "#foundation/model/explode/scene/explode-scene.ts";

/** What a step with these parts moves: also what they carry, and the screws on them that have no step of their own. */
export function stepBodiesOf(
  { units }: ExplodeScene,
  { steps }: ExplodeView,
): (parts: readonly ExplodeUnit[]) => ReadonlySet<string> {
  const named = new Set(steps.flatMap(({ components }) => components.map(componentRefKey)));
  const leaving = new Set(units.flatMap(({ key, ownBodyIds }) => (named.has(key) ? ownBodyIds : [])));
  return (parts) =>
    new Set([
      ...parts.flatMap(({ bodyIds }) => bodyIds),
      ...parts.flatMap(({ riderIds }) => riderIds.filter((id) => !leaving.has(id))),
    ]);
}

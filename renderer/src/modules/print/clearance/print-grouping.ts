import type { AssemblyComponent } from "#foundation/model/assembly/assembly-document.ts";
import type { AssemblyScene } from "#foundation/model/assembly/assembly-scene.ts";
import { parseComponentRefKey } from "#foundation/model/assembly/component-ref.ts";

/** Which bodies come off the printer in one piece. */
export interface PrintGrouping {
  readonly separateParts: number;
  readonly inPlaceParts: number;
  /** What a finding adds on why two bodies print together; null when they don't. */
  readonly togetherNote: (a: string, b: string) => string | null;
}

const ALL_TOGETHER: PrintGrouping = { separateParts: 0, inPlaceParts: 0, togetherNote: () => "" };

/** Components and their copies print each on its own; those marked "in place" print with the loose bodies. */
export function printGrouping({
  assembly: { components },
  membership,
  instanceSteps,
}: Pick<AssemblyScene, "assembly" | "membership" | "instanceSteps">): PrintGrouping {
  if (components.length === 0) return ALL_TOGETHER;
  const componentOf = (part: string): AssemblyComponent | undefined => {
    const ref = parseComponentRefKey(part);
    const source = ref?.kind === "instance" ? instanceSteps.find(({ id }) => id === ref.featureId)?.source : ref;
    return source?.kind === "component" ? components.find(({ id }) => id === source.componentId) : undefined;
  };
  const inPlace = new Set([...membership.bodies.keys()].filter((part) => componentOf(part)?.print === "inPlace"));
  return {
    separateParts: membership.bodies.size - inPlace.size,
    inPlaceParts: inPlace.size,
    togetherNote(a, b) {
      const parts = [a, b].flatMap((bodyId) => membership.ownerOf.get(bodyId) ?? []);
      const [first, second] = parts;
      if (first === undefined) return " They print together (bodies in no component).";
      if (first === second) return ` Both are in the component "${componentOf(first)?.name ?? first}" (one part).`;
      return parts.every((part) => inPlace.has(part)) ? " They print together (print-in-place)." : null;
    },
  };
}

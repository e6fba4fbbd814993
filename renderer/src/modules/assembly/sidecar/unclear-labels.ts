import type { Assembly } from "#foundation/model/assembly/assembly-document.ts";

import { sidecarLabelKey, sidecarPartLabel } from "./sidecar-names.ts";

/** Labels keep only ASCII letters and digits: a note for each joined component that a reader would miss or mistake. */
export function unclearLabelNotes({ components, joints }: Assembly): readonly string[] {
  const joined = new Set(
    joints
      .flatMap(({ parent, child, suppressed }) => (suppressed ? [] : [parent, child]))
      .flatMap((part) => (part.kind === "component" ? [part.componentId] : [])),
  );
  const keys = components.map(({ name }) => sidecarLabelKey(name));
  return components.flatMap(({ id, name }, index) => {
    const key = keys[index] ?? "";
    if (!joined.has(id) || (key !== "" && keys.indexOf(key) === keys.lastIndexOf(key))) return [];
    return `"${name}" is written as ${sidecarPartLabel(name)}, which does not tell it from other parts: give it a name of its own in letters A-Z or digits`;
  });
}

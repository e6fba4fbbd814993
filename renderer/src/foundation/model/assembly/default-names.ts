import type { JointKind } from "./assembly-document.ts";

const JOINT_KIND_LABELS: Readonly<Record<JointKind, string>> = {
  fixed: "Fixed",
  revolute: "Revolute",
  slider: "Slider",
  cylindrical: "Cylindrical",
  screw: "Screw",
};

export const jointKindLabel = (kind: JointKind): string => JOINT_KIND_LABELS[kind];

/** The label with a number that counts its like, and that none of them has. */
export function nextDefaultName(label: string, elements: readonly { readonly name: string }[]): string {
  const names = elements.map(({ name }) => name);
  let number = 1 + names.filter((name) => name.startsWith(`${label} `)).length;
  while (names.includes(`${label} ${number}`)) number += 1;
  return `${label} ${number}`;
}

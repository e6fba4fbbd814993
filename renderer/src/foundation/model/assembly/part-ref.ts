/** A component of the assembly, or one placement of a step that places copies. */
export type ComponentRef =
  | { readonly kind: "component"; readonly componentId: string }
  | { readonly kind: "instance"; readonly featureId: string; readonly index: number };

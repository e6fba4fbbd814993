// Loaded together, when the first text is to be checked.
export { validateSdf } from "#foundation/formats/sdf/validate/validate-sdf.ts";
export { validateSrdf } from "#foundation/formats/srdf/validate/validate-srdf.ts";
export { validateUrdf } from "#foundation/formats/urdf/validate/validate-urdf.ts";

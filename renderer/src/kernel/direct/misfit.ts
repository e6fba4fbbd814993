import { FeatureError } from "#kernel/library/kernel-errors.ts";

/** Moved faces that don't meet their neighbours, or the fillets between them, as they should: perhaps only by a hair. */
export class Misfit extends FeatureError {}

import { FeatureError } from "../../library/kernel-errors.ts";

/** Fillets that were taken off for a move don't go back onto the moved edges. */
export class FilletMisfit extends FeatureError {}

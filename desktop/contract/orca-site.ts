/**
 * Names one web origin, without a trailing slash, for other modules to import.
 */
export const ORCA_SITE = "https://www.orcaslicer.com";

export { ORCA_SITE } from "#desktop/contract/orca-site.ts";

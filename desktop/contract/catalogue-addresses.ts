/** The online parts catalogue. These addresses are placeholders; the client and the page's content policy follow them. */
export const CATALOGUE_DOMAIN = "parts-catalogue.example";

export const CATALOGUE_API = `https://api.${CATALOGUE_DOMAIN}`;
export const CATALOGUE_PAGES = `https://www.${CATALOGUE_DOMAIN}`;
export const CATALOGUE_FILES: readonly string[] = [CATALOGUE_PAGES, `https://media.${CATALOGUE_DOMAIN}`];
/** The star stands for one label. */
export const CATALOGUE_IMAGES = `https://*.storage.${CATALOGUE_DOMAIN}`;

/** All that the page may fetch from. */
export const CATALOGUE_ORIGINS: readonly string[] = [CATALOGUE_API, ...CATALOGUE_FILES];

/** All that the program opens in the user's browser. */
export const EXTERNAL_PAGE_HOSTS: readonly string[] = [CATALOGUE_DOMAIN, `www.${CATALOGUE_DOMAIN}`];

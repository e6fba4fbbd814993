/** The online parts catalogue, as far as the page may reach it: its service, its pages, its files and its pictures. */
export const CATALOGUE_ORIGINS = [
  "https://api.parts-catalogue.example",
  "https://www.parts-catalogue.example",
  "https://media.parts-catalogue.example",
] as const;
export const CATALOGUE_IMAGES = "https://*.storage.parts-catalogue.example";

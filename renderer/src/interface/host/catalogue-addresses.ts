export {
  CATALOGUE_API,
  CATALOGUE_DOMAIN,
  CATALOGUE_FILES,
  CATALOGUE_IMAGES,
  CATALOGUE_PAGES,
} from "#desktop/contract/catalogue-addresses.ts";

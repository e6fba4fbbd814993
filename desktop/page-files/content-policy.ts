import { BRIDGE_URL } from "../contract/bridge-address.ts";
import { CATALOGUE_IMAGES, CATALOGUE_ORIGINS } from "../contract/catalogue-addresses.ts";

const CONNECTIONS = `'self' ${CATALOGUE_ORIGINS.join(" ")}`;

const documentPolicy = (connections: string): string =>
  [
    "default-src 'self';",
    "script-src 'self';",
    "worker-src 'self';",
    "style-src 'self' 'unsafe-inline';",
    `img-src 'self' data: ${CATALOGUE_IMAGES};`,
    "font-src 'self';",
    `connect-src ${connections};`,
    "object-src 'none';",
    "base-uri 'none';",
    "form-action 'none';",
  ].join(" ");

/** The page neither turns texts into code nor reaches anything but itself and the parts catalogue. */
export const DOCUMENT_POLICY = documentPolicy(CONNECTIONS);

/** In a browser it also looks for the bridge to the user's agent programs, first in a frame. */
export const BROWSER_POLICY = `${documentPolicy(`${CONNECTIONS} ${BRIDGE_URL}`)} frame-src 'self' ${BRIDGE_URL};`;

/** The libraries of the kernel and of the sketch solver compile code while they load. They reach nothing outside. */
export const WORKER_POLICY = [
  "default-src 'self';",
  "script-src 'self' 'unsafe-eval' 'wasm-unsafe-eval';",
  "worker-src 'self';",
  "style-src 'self' 'unsafe-inline';",
  "img-src 'self' data:;",
  "font-src 'self';",
  "connect-src 'self';",
  "object-src 'none';",
  "base-uri 'none';",
  "form-action 'none';",
].join(" ");

/** Part of the page itself, so that it also holds where the page is served by others, such as while it is developed. */
export const PAGE_POLICY = [
  "script-src 'self';",
  "style-src 'self' 'unsafe-inline';",
  `img-src 'self' data: ${CATALOGUE_IMAGES};`,
  "font-src 'self' data:;",
  `connect-src ${CONNECTIONS} ${BRIDGE_URL} ws: wss: http://127.0.0.1:5175 http://localhost:5175;`,
].join(" ");

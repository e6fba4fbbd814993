/** Where the bridge that runs agent programs for the web app is, unless its user says otherwise. */
export const BRIDGE_DEFAULT_PORT = 47_615;
export const BRIDGE_URL = `http://127.0.0.1:${BRIDGE_DEFAULT_PORT}`;

/** What the bridge answers to whoever asks who is there. */
export const BRIDGE_APP = "orvk-assistant-bridge";

/** Where the web app is published, such as "https://example.com". There is no such place yet. */
const PUBLISHED_ORIGINS: readonly string[] = [];

/** The page's own servers, and those in which it is developed and looked at. */
const LOCAL_PORTS = [5181, 4173, 5175, 5176];

/** The web app's pages; to all others the bridge is closed. */
export const DEFAULT_ALLOWED_ORIGINS: readonly string[] = [
  ...PUBLISHED_ORIGINS,
  ...LOCAL_PORTS.flatMap((port) => [`http://localhost:${port}`, `http://127.0.0.1:${port}`]),
];

const BRIDGE_FILE = "assistant-bridge.mjs";

export const BRIDGE_COMMAND = `node ${BRIDGE_FILE}`;

/** The bridge in one file lies beside the page. */
export const bridgeFileAddress = (): string => new URL(BRIDGE_FILE, document.baseURI).href;

/** What a user can hand to an agent on the same computer. */
export const bridgeSetupPrompt = (address: string): string =>
  [
    "Set up the VovaroVAD Korvath assistant bridge on this computer:",
    `download ${address} and run it with Node.js 20.19 or newer (${BRIDGE_COMMAND})`,
    "in its own terminal window, and keep it running.",
    "Then tell me the 8-digit pairing code it prints.",
  ].join("\n");

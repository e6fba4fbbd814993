/*
 * Lets the viewer choose a scene for the assistant's column, and shows the pairing screen twice
 * below it. The chosen name is local state; an effect writes the matching scene into the
 * assistant's store, from which the column takes its content. The pairing screens work with fake
 * clients instead.
 */
import { useEffect, useState, type ReactNode } from "react";

import { AssistantIsland } from "#interface/assistant/island/assistant-island.tsx";
import { PairingScreen } from "#interface/assistant/island/pairing/pairing-screen.tsx";
import type { AssistantBridgeClient } from "#interface/host/assistant-bridge.ts";
import { Select } from "#interface/kit/choices/select.tsx";

import { CHAT_SCENES, showChatScene, type ChatScene } from "./chat-scenes.ts";

/**
 * Object.keys is typed as plain strings; the filter drops nothing and only narrows the type.
 */
const SCENES = Object.keys(CHAT_SCENES)
  .filter((name): name is ChatScene => name in CHAT_SCENES)
  .map((value) => ({ value, label: value }));

/**
 * Answers without a network: pairing always fails, which brings up the error, and there is no
 * earlier pairing to restore.
 */
const bridge = (found: boolean): AssistantBridgeClient => ({
  url: "http://127.0.0.1:47823",
  probe: () => Promise.resolve({ found }),
  pair: () => Promise.reject(new Error("Wrong pairing code.")),
  forget: () => undefined,
  restore: () => Promise.resolve(null),
});
/**
 * Created once, so each screen keeps the same client when the scene changes.
 */
const BRIDGES = [bridge(true), bridge(false)];

/** The assistant's column in one of its states, and what a browser shows before it is paired. */
export function Chat(): ReactNode {
  const [scene, setScene] = useState<ChatScene>("review");
  useEffect(() => showChatScene(scene), [scene]);
  return (
    <>
      <Select aria-label="Scene" options={SCENES} value={scene} onChange={({ target }) => setScene(target.value)} />
      <div className="kor-gallery-chat">
        <AssistantIsland />
      </div>
      {BRIDGES.map((client, index) => (
        // oxlint-disable-next-line react/no-array-index-key -- they never change
        <div key={index} className="ov-surface">
          <PairingScreen bridge={client} reason="" />
        </div>
      ))}
    </>
  );
}

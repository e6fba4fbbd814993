/*
 * Shows the card of the joint or instance tool while one is open, and steps aside while the
 * document has an active tool. The tool record from the store decides which function builds the
 * card, and the card's own callbacks write back to that store.
 */
import { useRef, type ReactNode } from "react";

import { usePublishCardStackBottom } from "#interface/tool-card/card-stack-bottom.ts";
import { ToolCard } from "#interface/tool-card/tool-card.tsx";
import { useEnterAndEscape } from "#interface/tool-card/use-enter-and-escape.ts";
import { useAssemblyScene } from "#store/assembly/use-assembly-scene.ts";
import { documentStore } from "#store/document/document-store.ts";
import { useSelected } from "#store/use-selected.ts";

import { jointToolStore, type InstanceTool, type JointTool } from "../joint-tool-store.ts";

import { instanceCard } from "./instance-card.ts";
import { jointCard } from "./joint-card.ts";

export function AssemblyToolCards(): ReactNode {
  // The joint tool goes first should both be set.
  const tool = useSelected(jointToolStore, ({ jointTool, instanceTool }) => jointTool ?? instanceTool);
  const isOtherRunning = useSelected(documentStore, ({ activeTool }) => activeTool !== null);
  return tool && !isOtherRunning && <Card tool={tool} />;
}

function Card({ tool }: { readonly tool: JointTool | InstanceTool }): ReactNode {
  // The cards tell of the model too.
  useAssemblyScene();
  // The key `componentId` tells an instance tool from a joint tool. `onDone` is kept from ToolCard
  // because the card's options already hold a Done button.
  const { onDone, meta, ...card } = "componentId" in tool ? instanceCard(tool) : jointCard(tool);
  const element = useRef<HTMLDivElement>(null);
  usePublishCardStackBottom(element, true);
  useEnterAndEscape(onDone, card.onClose);
  return (
    <ToolCard
      {...card}
      cardRef={element}
      card="tool"
      closeLabel="Cancel"
      meta={meta && <span className="ov-hint ov-truncate">{meta}</span>}
    />
  );
}

import type { ReactNode } from "react";

import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { DocumentState } from "#store/document/document-state.ts";

export interface HistoryCardProps<Feature extends FeatureRecord = FeatureRecord> {
  readonly feature: Feature;
  readonly state: DocumentState;
  /** Styles a row of the card. */
  readonly className: string;
  /** Styles a row that takes the card's full width. */
  readonly fullClassName: string;
}

/** What an opened step of the History shows. */
export interface HistoryCardSpec {
  readonly kinds: readonly string[];
  /** Gets only validated steps of its kinds, so it is typed with their own record. */
  component(this: void, props: HistoryCardProps): ReactNode;
}

const cardsByKind = new Map<string, HistoryCardSpec>();

export function registerHistoryCard(card: HistoryCardSpec): void {
  for (const kind of card.kinds) {
    if (cardsByKind.has(kind)) throw new Error(`History card of "${kind}" is registered twice`);
    cardsByKind.set(kind, card);
  }
}

export const historyCardFor = (kind: string): HistoryCardSpec | undefined => cardsByKind.get(kind);

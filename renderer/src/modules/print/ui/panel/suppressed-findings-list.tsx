/*
 * Lists what the user has silenced and offers the way back. Single findings are ignored by id for
 * this document, whereas whole kinds are hidden for all documents, so the two have separate rows
 * and actions.
 */
import { useState, type ReactNode } from "react";

import { Button } from "#interface/kit/buttons/button.tsx";
import { rightStackClasses } from "#interface/kit/panels/panel-classes.ts";

import { printFindingLabels, type PrintFinding } from "../../analysis/print-finding.ts";
import { restoreAllFindings, restoreFinding, setFindingKindHidden } from "../../store/finding-actions.ts";

interface SuppressedFindingsListProps {
  readonly findings: readonly PrintFinding[];
  readonly ignored: readonly string[];
  readonly hiddenKinds: readonly string[];
}

/**
 * A map accepts any string, so a hidden kind without a label can still be looked up and is then
 * shown by its raw name.
 */
const KIND_LABELS = new Map(Object.entries(printFindingLabels));

const Row = ({
  text,
  actions,
}: {
  readonly text: string;
  /**
   * Button labels mapped to their actions; the buttons appear in the order in which the entries
   * are written.
   */
  readonly actions: Readonly<Record<string, () => void>>;
}): ReactNode => (
  <div className={rightStackClasses.row}>
    <span className={rightStackClasses.rowLines}>
      <small>{text}</small>
    </span>
    {Object.entries(actions).map(([label, act], place) => (
      // oxlint-disable-next-line no-array-index-key -- a button keeps the focus when its label changes
      <Button key={place} size="small" variant="quiet" onClick={act}>
        {label}
      </Button>
    ))}
  </div>
);

export function SuppressedFindingsList({ findings, ignored, hiddenKinds }: SuppressedFindingsListProps): ReactNode {
  const [isOpen, setOpen] = useState(false);
  // An ignored id may have no finding in the present report. With three ids ignored and one found,
  // the row says "3 ignored in this document (2 not present now)", and only the one found can be
  // listed with its message. The subtraction relies on ids being unique in both lists.
  const present = findings.filter(({ id }) => ignored.includes(id));
  const absent = ignored.length - present.length;
  return (
    <>
      {ignored.length > 0 && (
        <Row
          text={`${ignored.length} ignored in this document${absent > 0 ? ` (${absent} not present now)` : ""}`}
          actions={{ [isOpen ? "Hide" : "Show"]: () => setOpen(!isOpen), "Restore all": restoreAllFindings }}
        />
      )}
      {isOpen &&
        present.map(({ id, message }) => (
          <Row key={id} text={message} actions={{ Restore: () => restoreFinding(id) }} />
        ))}
      {hiddenKinds.map((kind) => (
        <Row
          key={kind}
          text={`${KIND_LABELS.get(kind) ?? kind} hidden (all documents)`}
          actions={{ "Show again": () => setFindingKindHidden(kind, false) }}
        />
      ))}
    </>
  );
}

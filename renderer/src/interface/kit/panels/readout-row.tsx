import type { ReactNode } from "react";

import { rightStackClasses } from "./panel-classes.ts";

import "./readout-row.css";

interface Titled {
  readonly title: string;
  readonly children?: ReactNode;
}

/** The small heading of a group of readouts; its children are buttons. */
export const ReadoutSection = ({ title, children }: Titled): ReactNode => (
  <div className="kor-readout-section">
    <h2 className={rightStackClasses.section}>{title}</h2>
    {children}
  </div>
);

interface ReadoutProps extends Titled {
  /** Quiet, after the title. */
  readonly status?: ReactNode;
  /** Buttons at the end of the title's line. */
  readonly actions?: ReactNode;
  /** Quiet, under the title; empty ones are left out, long ones are cut. */
  readonly lines?: readonly string[];
}

/** A card of values; its children are `ReadoutRow`s. */
export const Readout = ({ title, status, actions, lines, children }: ReadoutProps): ReactNode => (
  <div className="kor-readout">
    <div className="kor-readout-title">
      <strong className="ov-truncate">{title}</strong>
      <small>{status}</small>
      {actions}
    </div>
    {lines?.map(
      (line) =>
        line !== "" && (
          <p key={line} title={line}>
            {line}
          </p>
        ),
    )}
    {children}
  </div>
);

interface ReadoutRowProps {
  readonly label: string;
  /** A quiet word after the label. */
  readonly tag?: string | undefined;
  readonly value: string;
  readonly subdued?: boolean | undefined;
  /** Up to two icon buttons. */
  readonly children?: ReactNode;
}

export const ReadoutRow = ({ label, tag, value, subdued, children }: ReadoutRowProps): ReactNode => (
  <div className="kor-readout-row" data-subdued={subdued || undefined}>
    <span>
      {label} {tag !== undefined && <small>{tag}</small>}
    </span>
    <span data-value="">{value}</span>
    {children && <span data-actions="">{children}</span>}
  </div>
);

import type { ComponentProps, ReactNode } from "react";

import { classNames } from "../class-names.ts";
import { reveal } from "../reveal.ts";

import "./field.css";

interface FieldFrameProps {
  readonly icon?: ReactNode;
  readonly unit?: string | undefined;
  readonly problem?: string | undefined;
  /** The unit has this id with "-unit", the problem with "-problem". */
  readonly id?: string;
  readonly className?: string | undefined;
  /** The input. */
  readonly children: ReactNode;
}

/** The box around an input, with its unit, and under it what is wrong with its text. */
export const FieldFrame = ({ icon, unit, problem, id, className, children }: FieldFrameProps): ReactNode => (
  <span className={classNames("ov-field-stack", className)}>
    <span className="ov-field">
      {icon}
      {children}
      {Boolean(unit) && (
        <span id={id && `${id}-unit`} className="ov-field-unit" aria-hidden>
          {unit}
        </span>
      )}
    </span>
    {Boolean(problem) && (
      <span ref={reveal} id={id && `${id}-problem`} className="ov-error-text" role="alert">
        {problem}
      </span>
    )}
  </span>
);

interface LabelledFieldProps {
  readonly label: string;
  readonly inputId: string;
  readonly children: ReactNode;
}

/** A row with the label in the label column of cards. */
export const LabelledField = ({ label, inputId, children }: LabelledFieldProps): ReactNode => (
  <div className="ov-labelled">
    <label htmlFor={inputId}>{label}</label>
    {children}
  </div>
);

/** Neither the browser's suggestions nor its spelling marks belong in names and numbers. */
export const PLAIN_INPUT = { type: "text", autoComplete: "off", spellCheck: false } as const;

type TextFieldProps = ComponentProps<"input"> & Pick<FieldFrameProps, "icon" | "unit" | "problem">;

/** A line of text; `className` styles its frame. With `useTextEntry` it commits and reverts. */
export const TextField = ({ icon, unit, problem, className, ...input }: TextFieldProps): ReactNode => (
  <FieldFrame {...{ icon, unit, problem, className }}>
    <input {...PLAIN_INPUT} aria-invalid={problem === undefined ? undefined : true} {...input} />
  </FieldFrame>
);

import { useEffect, useRef, type ReactNode } from "react";

import "./question-dialog.css";

interface Answer {
  readonly label: string;
  readonly choose: () => void;
}

interface QuestionDialogProps {
  readonly title: string;
  readonly text: string;
  /** The last one is what most people want: it has the focus. */
  readonly answers: readonly Answer[];
  /** Escape. */
  readonly onDismiss: () => void;
}

/** Asks the user something that has to be answered before anything else. */
export function QuestionDialog({ title, text, answers, onDismiss }: QuestionDialogProps): ReactNode {
  const dialog = useRef<HTMLDialogElement>(null);
  useEffect(() => {
    dialog.current?.showModal();
    dialog.current?.querySelector<HTMLElement>("button:last-of-type")?.focus();
  }, []);
  return (
    <dialog
      ref={dialog}
      className="kor-question"
      aria-label={title}
      onCancel={(event) => {
        event.preventDefault();
        onDismiss();
      }}
    >
      <h1>{title}</h1>
      <p>{text}</p>
      {answers.map(({ label, choose }) => (
        <button key={label} type="button" onClick={choose}>
          {label}
        </button>
      ))}
    </dialog>
  );
}

interface OptionBase {
  /** Unique within the card. */
  readonly id: string;
  readonly label: string;
  readonly ariaLabel?: string;
  /** May be folded behind "More options". */
  readonly advanced?: boolean;
  readonly disabled?: boolean;
}

export type SegmentIconName = "alignLeft" | "alignCenter" | "alignRight";
export type ActionIconName = "swap" | "flip" | "next" | "reset" | "check" | "close";

export interface ChoiceOption extends OptionBase {
  readonly kind: "choice";
  readonly value: string;
  readonly options: readonly {
    readonly value: string;
    readonly label: string;
    readonly icon?: SegmentIconName;
    readonly disabled?: boolean;
    readonly description?: string;
  }[];
  readonly defaultValue?: string;
  readonly presentation?: "segmented" | "menu";
  /** Choosing what is chosen does something too; segments only. */
  readonly repeats?: boolean;
  /** Gets only values of its options, so it may be typed with their union. */
  onChange(this: void, value: string): void;
}

export interface NumberOption extends OptionBase {
  readonly kind: "number";
  /** In the document's units. */
  readonly value: number;
  readonly unit: string;
  readonly min?: number;
  readonly max?: number;
  readonly integer?: boolean;
  readonly presets?: readonly number[];
  readonly defaultValue?: number;
  readonly onCommit: (value: number) => void;
}

export interface ToggleOption extends OptionBase {
  readonly kind: "toggle";
  readonly value: boolean;
  readonly defaultValue?: boolean;
  readonly onChange: (value: boolean) => void;
}

export interface TextOption extends OptionBase {
  readonly kind: "text";
  readonly value: string;
  readonly onChange: (text: string) => void;
  readonly onSubmit?: () => void;
  /** Each new value moves the focus into the field. */
  readonly focusKey?: unknown;
}

/** With an empty label it shares a row with the actions next to it. */
export interface ActionOption extends OptionBase {
  readonly kind: "action";
  readonly text: string;
  readonly icon?: ActionIconName;
  readonly primary?: boolean;
  readonly onRun: () => void;
}

export interface StepsOption extends OptionBase {
  readonly kind: "steps";
  readonly steps: readonly string[];
  readonly current: number;
  readonly onGo: (index: number) => void;
}

export interface RefsOption extends OptionBase {
  readonly kind: "refs";
  readonly picks: readonly { readonly label: string; readonly onRemove: () => void }[];
  /** The next pick fills this role. */
  readonly current: boolean;
  readonly missing: boolean;
  readonly placeholder: string;
  /** Lets the next pick fill this role. */
  readonly onChoose?: () => void;
}

export interface NoteOption extends OptionBase {
  readonly kind: "note";
  readonly text: string;
  readonly tone?: "error" | "muted";
  readonly busy?: boolean;
}

/** A tool describes its options; the card chooses the controls and lays them out. */
export type ToolOption =
  | ChoiceOption
  | NumberOption
  | ToggleOption
  | TextOption
  | ActionOption
  | StepsOption
  | RefsOption
  | NoteOption;

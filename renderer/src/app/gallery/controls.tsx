/*
 * Lays out the kit's buttons, choices, colour pickers, popups and messages with sample content,
 * each group as a component of its own. States that a user could hardly reach on purpose, such as
 * disabled, loading or indeterminate, are passed as fixed props. The rest work through local state
 * that disappears with the component, and nothing here writes to a store. The browser test finds
 * several of these controls by their labels, so renaming one can break it.
 */
import Check from "lucide-react/icons/check";
import Copy from "lucide-react/icons/copy";
import Ruler from "lucide-react/icons/ruler";
import Slice from "lucide-react/icons/slice";
import Trash from "lucide-react/icons/trash";
import Undo2 from "lucide-react/icons/undo-2";
import { useRef, useState, type ReactNode } from "react";

import { Button } from "#interface/kit/buttons/button.tsx";
import { ChromeButton, ChromeGroup, ChromeSeparator } from "#interface/kit/buttons/chrome-button.tsx";
import { IconButton } from "#interface/kit/buttons/icon-button.tsx";
import { Checkbox } from "#interface/kit/choices/checkbox.tsx";
import { Radio } from "#interface/kit/choices/radio.tsx";
import { Select } from "#interface/kit/choices/select.tsx";
import { Tabs } from "#interface/kit/choices/tabs.tsx";
import { Tile, TileGrid } from "#interface/kit/choices/tile-grid.tsx";
import { ColourInput } from "#interface/kit/fields/colour-input.tsx";
import { ColourPalette } from "#interface/kit/fields/colour-palette.tsx";
import { TextField } from "#interface/kit/fields/field.tsx";
import { FormRow, FormSection } from "#interface/kit/fields/form.tsx";
import { NumberField } from "#interface/kit/fields/number-field.tsx";
import { Slider } from "#interface/kit/fields/slider.tsx";
import { KeyCaps } from "#interface/kit/key-caps.tsx";
import { anchorRect } from "#interface/kit/layers/follow-anchor.ts";
import { ModalDialog } from "#interface/kit/layers/modal-dialog.tsx";
import { Popover } from "#interface/kit/layers/popover.tsx";
import { Toast } from "#interface/kit/layers/toast.tsx";
import { MenuItem } from "#interface/kit/menus/menu-item.tsx";
import { Menu, MenuSeparator } from "#interface/kit/menus/menu.tsx";
import { Submenu } from "#interface/kit/menus/submenu.tsx";
import { historyCardClasses } from "#interface/kit/panels/panel-classes.ts";
import { Callout } from "#interface/kit/status/callout.tsx";
import { ProgressBar } from "#interface/kit/status/progress-bar.tsx";

/**
 * The classes of the history cards are borrowed, so the controls stand here at the spacing they
 * have there.
 */
const { params, paramFull: line } = historyCardClasses;

/**
 * The first two rows hold the same buttons, enabled and then disabled, so the looks can be
 * compared in place. The key is made a string because React's types do not accept a boolean. The
 * three layouts of the chrome buttons repeat one group, in which the disabled Undo has a tip that
 * gives the reason.
 */
export const Buttons = (): ReactNode => (
  <div className={`ov-surface ${params}`}>
    {[false, true].map((disabled) => (
      <div key={String(disabled)} className={line}>
        {(["primary", "secondary", "quiet", "danger"] as const).map((variant) => (
          <Button key={variant} {...{ variant, disabled }}>
            {variant}
          </Button>
        ))}
        <IconButton icon={Copy} label="Duplicate" disabled={disabled} />
      </div>
    ))}
    <div className={line}>
      <Button size="small">Small</Button>
      <Button size="large">Large</Button>
      <Button pressed>Pressed</Button>
      <Button loading>Saving</Button>
    </div>
    {(["row", "stack", "icon"] as const).map((layout) => (
      <ChromeGroup key={layout}>
        <ChromeButton layout={layout} icon={<Undo2 size={18} />} label="Undo" disabled tip="Nothing to undo" />
        <ChromeSeparator />
        <ChromeButton layout={layout} icon={<Slice size={18} />} label="Section" pressed />
        <ChromeButton layout={layout} icon={<Ruler size={18} />} label="Measure" badge={2} />
      </ChromeGroup>
    ))}
    <ChromeGroup vertical>
      <ChromeButton icon={<Check size={18} />} label="Done" detail="Enter" tone="primary" />
      <ChromeButton icon={<Trash size={18} />} label="Delete" detail="Del" tone="danger" />
    </ChromeGroup>
  </div>
);

/**
 * The disabled entry stands in the middle on purpose of the keyboard: going up from "Close fit"
 * has to skip "Press fit" and land on "Loose fit", which the browser test checks in the popover's
 * list.
 */
const FITS = [
  { value: "loose", label: "Loose fit" },
  { value: "press", label: "Press fit", disabled: true, description: "Needs a pin." },
  { value: "close", label: "Close fit" },
];

/**
 * Mixes controls that follow state with others that keep their own value, such as the select and
 * the slider, which get only a default. The shortcut ends in the plus key itself, so splitting it
 * at each plus sign would lose that key. The name field shows its problem permanently, whatever is
 * typed.
 */
export function Choices(): ReactNode {
  // One flag drives four controls. While it is true, Grid is checked, Edges is indeterminate and
  // Shaded is chosen; while it is false, Grid and Edges are clear and X-Ray is chosen. The two
  // radios can therefore never be on together.
  const [isOn, setIsOn] = useState(true);
  const toggle = (): void => setIsOn(!isOn);
  return (
    <div className={`ov-surface ${params}`}>
      <div className={line}>
        <Checkbox label="Grid" checked={isOn} onChange={toggle} />
        <Checkbox label="Edges" checked={false} indeterminate={isOn} onChange={toggle} />
        <Checkbox label="Axes" checked={false} disabled title="Not in this view." />
        <Radio label="Shaded" name="mode" checked={isOn} onChange={toggle} />
        <Radio label="X-Ray" name="mode" checked={!isOn} onChange={toggle} />
      </div>
      <FormSection title="Settings">
        <FormRow label="Fit" hint="For new holes.">
          <Select aria-label="Fit" options={FITS} defaultValue="close" />
        </FormRow>
        <FormRow label="Opacity">
          <Slider aria-label="Opacity" defaultValue={35} />
        </FormRow>
        <FormRow label="Shortcut">
          <KeyCaps shortcut="Ctrl+Shift++" />
        </FormRow>
      </FormSection>
      <NumberField aria-label="Nozzle" unit="mm" defaultValue={0.4} step={0.1} precision={2} min={0} max={2} />
      <TextField aria-label="Name" placeholder="Name" problem="A name is needed." />
    </div>
  );
}

const COLOURS = [
  { name: "White", color: "#F2F2F0" },
  { name: "Black", color: "#1E1F22" },
  { name: "Teal", color: "#2A9D8F" },
];
/**
 * The type of the selected tab is derived from this list. The component tests only for "colours",
 * so a third entry would show the tiles until it gets a branch of its own.
 */
const PARTS = [
  { value: "colours", label: "Colours" },
  { value: "materials", label: "Materials" },
] as const;

export function Looks(): ReactNode {
  const [part, setPart] = useState<(typeof PARTS)[number]["value"]>("colours");
  // Starts as the value of Teal, so the first palette opens with a match. Both palettes and the
  // free input set it, but the round palette is always given null and so shows the look without a
  // selection. The state lives outside the tabs and survives a visit to Materials.
  const [colour, setColour] = useState("#2A9D8F");
  return (
    <div className={`ov-surface ${params}`}>
      <Tabs aria-label="Look" value={part} options={PARTS} onChange={setPart} />
      {part === "colours" ? (
        <>
          <ColourPalette aria-label="Colour" colours={COLOURS} value={colour} onPick={setColour} />
          <ColourPalette aria-label="Paint" round colours={COLOURS} value={null} onPick={setColour} />
          <ColourInput aria-label="Other colour" value={colour} onPick={setColour} />
        </>
      ) : (
        <TileGrid>
          {COLOURS.map(({ name, color }) => (
            <Tile key={name} ball={{ background: color }} name={name} tip={color} />
          ))}
        </TileGrid>
      )}
    </div>
  );
}

/**
 * The menu and the popover are mounted only while open, whereas the dialog stays mounted and is
 * told through a prop. Both dialog actions merely close it; nothing is deleted.
 */
export function Popups(): ReactNode {
  // A single value, so at most one popup is open. The Menu and Popover buttons close whatever is
  // open before they open anything: with the popover showing, a click handled by Menu sets null,
  // and the next one opens the menu.
  const [open, setOpen] = useState<"menu" | "popover" | "dialog" | null>(null);
  // Serves twice: as the menu's trigger and as its anchor. The anchor is a function, so the button
  // is measured when the position is needed and not during rendering, when the ref may still be
  // empty.
  const menu = useRef<HTMLButtonElement>(null);
  const popover = useRef<HTMLButtonElement>(null);
  const close = (): void => setOpen(null);
  return (
    <div className={line}>
      <Button ref={menu} onClick={() => setOpen(open ? null : "menu")}>
        Menu
      </Button>
      <Button ref={popover} onClick={() => setOpen(open ? null : "popover")}>
        Popover
      </Button>
      <Button onClick={() => setOpen("dialog")}>Dialog</Button>
      {open === "menu" && (
        <Menu onClose={close} triggerRef={menu} placement={{ anchor: () => anchorRect(menu.current) }}>
          <MenuItem icon={<Copy size={15} />} detail="Ctrl+D">
            Duplicate
          </MenuItem>
          <MenuItem disabled title="Nothing to paste.">
            Paste
          </MenuItem>
          <Submenu label="Display">
            <MenuItem checked>Edges</MenuItem>
            <MenuItem checked={false}>Grid</MenuItem>
          </Submenu>
          <MenuSeparator />
          <MenuItem danger icon={<Trash size={15} />} detail="Del">
            Delete
          </MenuItem>
        </Menu>
      )}
      {open === "popover" && (
        <Popover ariaLabel="Hole" triggerRef={popover} onClose={close}>
          <FormSection title="Hole">
            <Select aria-label="Hole fit" options={FITS} />
          </FormSection>
        </Popover>
      )}
      <ModalDialog
        open={open === "dialog"}
        title="Delete folder?"
        onClose={close}
        actions={
          <>
            <Button onClick={close}>Cancel</Button>
            <Button variant="danger" onClick={close}>
              Delete
            </Button>
          </>
        }
      >
        <p>The projects in it stay on the disk.</p>
      </ModalDialog>
    </div>
  );
}

/**
 * The toasts neither time out nor react to being dismissed, so all four tones stay in view for
 * comparison. The progress bar appears once with a known share and once without.
 */
export const Messages = (): ReactNode => (
  <div className={params}>
    <Callout>The fillet is too large for this edge.</Callout>
    <Callout tone="warning">Two steps lie behind the rollback bar.</Callout>
    <ProgressBar value={0.4} ariaLabel="Download" />
    <ProgressBar indeterminate />
    {(["info", "success", "warning", "error"] as const).map((tone) => (
      <Toast key={tone} tone={tone} className="kor-gallery-toast" autoDismiss={false} onDismiss={() => undefined}>
        A message of the tone {tone}.
      </Toast>
    ))}
  </div>
);

/*
 * Puts list rows, a toolbar, a sidebar, a pane heading and a closable pane together as they would
 * stand in a workspace, with sample content. Three pieces of state make it respond: the ticked
 * files, the chosen line of speech and whether the lower pane is open. They are independent of one
 * another and start afresh when the section mounts. Buttons without a handler here, such as
 * Rename, Delete and Record, are there for their looks, and the text fields and toggle groups are
 * given starting values and no change handler.
 */
import { Clock, Cpu, Film, HardDrive, ImageIcon, Pencil, Play, Plus, RefreshCw, Trash2, Users } from 'lucide-react';
import { useState } from 'react';
import { DisclosureSection } from '#page/components/disclosure-section.tsx';
import { Disclosure } from '#page/components/disclosure.tsx';
import { LanguagePicker } from '#page/components/languages/language-picker.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Checkbox } from '#page/components/ui/checkbox.tsx';
import { Input } from '#page/components/ui/input.tsx';
import { tallRow } from '#page/components/ui/list-row.ts';
import { TallRow } from '#page/components/ui/tall-row.tsx';
import { Textarea } from '#page/components/ui/textarea.tsx';
import { ToggleGroup, ToggleGroupItem } from '#page/components/ui/toggle-group.tsx';
import { Toolbar, ToolbarButton } from '#page/components/ui/toolbar.tsx';
import { IconTool } from '#page/components/workspace/icon-tool.tsx';
import { PaneHeading } from '#page/components/workspace/pane-heading.tsx';
import { SecondarySidebar } from '#page/components/workspace/secondary-sidebar.tsx';
import { WorkspacePane } from '#page/components/workspace/workspace-pane.tsx';
import { Section } from './section.tsx';

/**
 * Each name is at once the React key, the label and the identity under which a row is ticked, so
 * the names must differ from one another. The third is long, which gives the `truncate` class
 * something to cut when space is short.
 */
const files = ['Night train, trailer', 'The lighthouse keeper', 'Three letters from Trieste, first reading'];
/**
 * These sentences serve as key and as identity too: a button counts as pressed when its words
 * equal `chosen`. Two equal sentences would both look pressed.
 */
const spoken = [
  'You have brought ships into this harbour for thirty-one years. What do you look at first?',
  'Please move the Thursday call to half past nine, and tell Ines that the contract is signed.',
];

export function PanelSection() {
  // Holds names in the order in which they were ticked, not in the order of the list. Ticking the
  // third file and then the first gives an array with the third name in front. Nothing is ticked
  // at first, so the rows start with `selecting` false.
  const [ticked, setTicked] = useState<readonly string[]>([]);
  // Starts with the first sentence, so one button is pressed from the beginning. Pressing the same
  // button again sets the same value, which means a choice can be moved but not cleared.
  const [chosen, setChosen] = useState(spoken[0]);
  // Governs the pane in the lower frame. The pane's own close handler sets it to false; "Open
  // pane" sets it to true, and so does the Refresh tool in the heading above. Closing removes the
  // pane from the tree, so a step name typed into its uncontrolled input is lost and the default
  // text returns on reopening.
  const [open, setOpen] = useState(true);
  // The fixed heights of the two frames, together with `overflow-hidden`, give the sidebar and the
  // panes a bounded space as in a real window. In the upper frame `min-w-0` lets the right column
  // become narrower than its text; without it a long sentence could push the column wider than the
  // frame. The default values of the toggle groups are arrays, and each entry must equal the
  // `value` of an item: 'fit' starts with "Smart fit" pressed, 'british' with "British".
  return (
    <Section title="Panels, panes and tall rows">
      <div className="border-t">
        {files.map((name, at) => {
          const selected = ticked.includes(name);
          // `selecting` depends on the whole list while `selected` depends on this row: with one
          // of three files ticked, all three rows get `selecting` and one gets `selected`. The
          // checkbox builds a new array each time instead of changing the old one, because React
          // compares references to notice a change. The first row has no play button, since `at >
          // 0` is false there, which shows how a row looks with its last place empty.
          return (
            <TallRow
              key={name}
              selected={selected}
              selecting={ticked.length > 0}
              box={
                <Checkbox
                  aria-label={`Select ${name}`}
                  checked={selected}
                  onCheckedChange={(on) => setTicked(on ? [...ticked, name] : ticked.filter((one) => one !== name))}
                />
              }
              end={
                <>
                  <Clock className="size-3.5" />
                  30 Dec 2026, 16:42
                </>
              }
              whose={name}
              tools={
                <>
                  <IconTool label="Rename">
                    <Pencil />
                  </IconTool>
                  <IconTool label="Delete">
                    <Trash2 />
                  </IconTool>
                </>
              }
              last={
                at > 0 && (
                  <Button variant="ghost" size="icon-sm" aria-label={`Play ${name}`}>
                    <Play className="solid" />
                  </Button>
                )
              }
            >
              <Film />
              <div className="min-w-0">
                <p className="truncate font-medium">{name}</p>
                <p className="truncate text-xs text-muted-foreground">Dubs</p>
              </div>
            </TallRow>
          );
        })}
      </div>
      <Toolbar aria-label="Markup">
        <ToolbarButton className="flush-start">
          <Pencil aria-hidden />
          Emphasis
        </ToolbarButton>
        <ToolbarButton>
          <Clock aria-hidden />
          Pause
        </ToolbarButton>
        <ToolbarButton disabled>
          <Play aria-hidden />
          Emotion
        </ToolbarButton>
      </Toolbar>
      <div className="flex h-120 overflow-hidden rounded-lg border">
        <SecondarySidebar
          title="Story"
          icon={<Users />}
          meta={9}
          actions={
            <IconTool label="New story">
              <Plus />
            </IconTool>
          }
          footer={<Button className="w-full">Generate story</Button>}
        >
          <div className="grid gap-3">
            <Input aria-label="Title" defaultValue="The Keeper’s Lamp" />
            <LanguagePicker ariaLabel="Language of the story" value="English" />
            <Textarea aria-label="Description" defaultValue="An old woman who has kept a lighthouse all her life." />
            <ToggleGroup variant="segmented" className="w-full" aria-label="Timing" defaultValue={['fit']}>
              <ToggleGroupItem value="short">Concise</ToggleGroupItem>
              <ToggleGroupItem value="fit">Smart fit</ToggleGroupItem>
              <ToggleGroupItem value="lips">Lip sync</ToggleGroupItem>
            </ToggleGroup>
            <ToggleGroup size="sm" spacing={0.5} aria-label="Accent" defaultValue={['british']}>
              <ToggleGroupItem value="british">British</ToggleGroupItem>
              <ToggleGroupItem value="indian">Indian</ToggleGroupItem>
            </ToggleGroup>
          </div>
          <DisclosureSection title="Cast" icon={<Users />} meta={3} open className="mt-3 px-2">
            Ida, Henning, the keeper
          </DisclosureSection>
          <DisclosureSection title="Cover and details" icon={<ImageIcon />} meta="ACX standard" className="px-2">
            A picture
          </DisclosureSection>
        </SecondarySidebar>
        <div className="flex min-w-0 flex-1 flex-col">
          <PaneHeading
            title="Recent calls"
            icon={<Clock />}
            actions={
              <IconTool label="Refresh" onClick={() => setOpen(true)}>
                <RefreshCw />
              </IconTool>
            }
          />
          {spoken.map((words) => (
            <button
              key={words}
              type="button"
              className={tallRow}
              aria-pressed={words === chosen}
              onClick={() => setChosen(words)}
            >
              <span className="line-clamp-2">{words}</span>
              <span className="text-xs text-muted-foreground">2 minutes ago · 38.4 s</span>
            </button>
          ))}
          <Disclosure
            defaultOpen
            label="Microphone"
            className="px-4"
            row={(line) => (
              <div className="flex items-center justify-between px-4 py-2">
                <Button size="sm" variant="outline">
                  Record
                </Button>
                {line}
              </div>
            )}
          >
            Built-in microphone
          </Disclosure>
        </div>
      </div>
      <div className="flex h-60 overflow-hidden rounded-lg border">
        <div className="flex flex-1 items-center justify-center">
          <Button variant="outline" onClick={() => setOpen(true)}>
            Open pane
          </Button>
        </div>
        {open && (
          <WorkspacePane
            title="Speak"
            icon={<Cpu />}
            belowHeader
            onClose={() => setOpen(false)}
            footer={<Button variant="outline">Remove step</Button>}
          >
            <Input aria-label="Step name" defaultValue="Spanish guide" />
            <p className="flex items-center gap-2 pt-3 text-muted-foreground">
              <HardDrive />
              What a step does
            </p>
          </WorkspacePane>
        )}
      </div>
    </Section>
  );
}

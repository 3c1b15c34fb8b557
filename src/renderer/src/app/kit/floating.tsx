/*
 * Shows whatever opens above the page: tooltips, a popover, a menu, notices, dialogs and a command
 * list. Tooltips, popover and menu have their own triggers and open by themselves. The dialogs and
 * the command list instead hang on one shared state value, which the buttons set and a common
 * close handler clears. Notices go through the toast helper and leave that state alone.
 */
import { Ellipsis, Fingerprint, Pencil, RotateCcw, SlidersHorizontal, Trash2, WandSparkles } from 'lucide-react';
import { useState } from 'react';
import { Button } from '#page/components/ui/button.tsx';
import { CommandCaption, CommandList, CommandOption, CommandSearch } from '#page/components/ui/command.tsx';
import { ConfirmDialog } from '#page/components/ui/confirm-dialog.tsx';
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '#page/components/ui/dialog.tsx';
import { Input } from '#page/components/ui/input.tsx';
import { Kbd } from '#page/components/ui/kbd.tsx';
import {
  Menu,
  MenuCheckboxItem,
  MenuContent,
  MenuGroup,
  MenuItem,
  MenuLabel,
  MenuRadioGroup,
  MenuRadioItem,
  MenuSeparator,
  MenuTrigger,
} from '#page/components/ui/menu.tsx';
import { Popover, PopoverContent, PopoverTitle, PopoverTrigger } from '#page/components/ui/popover.tsx';
import { SearchableSelect } from '#page/components/ui/searchable-select.tsx';
import { Slider } from '#page/components/ui/slider.tsx';
import { toast } from '#page/lib/toast.ts';
import { Tooltip, TooltipContent, TooltipTrigger } from '#page/components/ui/tooltip.tsx';
import { Row, Section } from './section.tsx';

/**
 * Names the one dialog that is open, with undefined for none. A single value in place of four
 * booleans means that two of them can't be open at once.
 */
type Shown = 'dialog' | 'confirm' | 'slow' | 'palette' | undefined;

/**
 * Owns the state for all the dialogs, which stay in the tree and compare the shared value with
 * their own name to decide whether they are open. A new dialog needs a name in the type, a button
 * that sets it and the same comparison.
 */
export function FloatingSection() {
  // Called without an argument, so it starts as undefined and every dialog is closed on the first
  // render.
  const [shown, setShown] = useState<Shown>();
  // Lives outside the dialog, so the picked voice is still there when the dialog is closed and
  // opened again.
  const [voice, setVoice] = useState('');
  // Controls the radio items in the menu and has to equal one of their values, "wav" or "mp3", for
  // one to be marked.
  const [format, setFormat] = useState('wav');
  // Shared by the dialogs as their open-change handler. It reacts only to closing: with false it
  // clears the state, and with true it does nothing, because the handler couldn't tell which
  // dialog was meant. Opening therefore goes through the buttons, which know the name.
  const change = (open: boolean) => !open && setShown(undefined);
  // The notice buttons pick the toast method by name, which the const assertion keeps precise
  // enough to index with. Extra options are spread in by condition; spreading false adds nothing,
  // so "success" gets an action, "error" gets a description, and the other three get an empty
  // object.
  return (
    <Section title="What floats">
      <Row>
        <Tooltip>
          <TooltipTrigger render={<Button variant="outline" />}>Tooltip</TooltipTrigger>
          <TooltipContent>
            Enter text first. <Kbd>T</Kbd>
          </TooltipContent>
        </Tooltip>
        <Tooltip>
          <TooltipTrigger render={<Button variant="outline" />}>Tooltip, theme</TooltipTrigger>
          <TooltipContent surface="theme" side="bottom">
            The path of the file on this computer, which may well be longer than one line of a tooltip can hold.
          </TooltipContent>
        </Tooltip>
        <Popover>
          <PopoverTrigger render={<Button variant="outline" />}>
            <SlidersHorizontal />
            Popover
          </PopoverTrigger>
          <PopoverContent className="w-80">
            <div className="flex items-center">
              <PopoverTitle className="flex-1">Voice controls</PopoverTitle>
              <Button variant="ghost" size="icon-xs" className="text-muted-foreground" aria-label="Reset">
                <RotateCcw />
              </Button>
            </div>
            <Slider defaultValue={[33]} thumbProps={{ 'aria-label': 'Speed in the popover' }} />
            <Input placeholder="Auto" aria-label="Length" />
          </PopoverContent>
        </Popover>
        <Menu>
          <MenuTrigger render={<Button variant="outline" size="icon" aria-label="Menu" />}>
            <Ellipsis />
          </MenuTrigger>
          <MenuContent>
            <MenuItem>
              <Pencil />
              Edit
            </MenuItem>
            <MenuItem disabled>
              <WandSparkles />
              Polish
            </MenuItem>
            <MenuSeparator />
            <MenuGroup>
              <MenuLabel>Format</MenuLabel>
              <MenuRadioGroup value={format} onValueChange={setFormat}>
                <MenuRadioItem value="wav">WAV</MenuRadioItem>
                <MenuRadioItem value="mp3">MP3</MenuRadioItem>
              </MenuRadioGroup>
            </MenuGroup>
            <MenuCheckboxItem defaultChecked>Keep the pauses</MenuCheckboxItem>
            <MenuSeparator />
            <MenuItem variant="destructive">
              <Trash2 />
              Delete
            </MenuItem>
          </MenuContent>
        </Menu>
        <Button variant="outline" onClick={() => setShown('dialog')}>
          Dialog
        </Button>
        <Button variant="outline" onClick={() => setShown('confirm')}>
          Question
        </Button>
        <Button variant="outline" onClick={() => setShown('slow')}>
          Slow question that fails
        </Button>
        <Button variant="outline" onClick={() => setShown('palette')}>
          Command list
        </Button>
      </Row>
      <Row>
        {(['success', 'info', 'warning', 'error', 'loading'] as const).map((kind) => (
          <Button
            key={kind}
            variant="outline"
            size="sm"
            onClick={() =>
              toast[kind]('Saved as ondrelle-7f3a91c2.wav', {
                ...(kind === 'success' && { action: { label: 'Show file', onClick: () => undefined } }),
                ...(kind === 'error' && { description: 'The disk is full. Free some room and save again.' }),
              })
            }
          >
            Notice, {kind}
          </Button>
        ))}
      </Row>

      <Dialog open={shown === 'dialog'} onOpenChange={change}>
        <DialogContent>
          <DialogHeader>
            <DialogTitle>Save as a voice</DialogTitle>
            <DialogDescription>
              A saved voice is ready in every workspace. <a href="#/kit">Learn more</a>
            </DialogDescription>
          </DialogHeader>
          <Input placeholder="Mara Ellison" aria-label="Name of the voice" />
          <SearchableSelect
            ariaLabel="Voice in the dialog"
            value={voice}
            onChange={setVoice}
            options={['Mara Ellison', 'Tobias Renn', 'Ines Calder', 'Amadi Cole', 'Juno']}
            menuPortal
          />
          <DialogFooter showCloseButton>
            <Button>Save voice</Button>
          </DialogFooter>
        </DialogContent>
      </Dialog>
      <ConfirmDialog
        open={shown === 'confirm'}
        onOpenChange={change}
        title="Delete voice"
        description="Delete “Tobias Renn”? Its recording and settings are removed from this computer. Takes made with it stay."
        confirmLabel="Delete"
        onConfirm={() => undefined}
      />
      <ConfirmDialog
        open={shown === 'slow'}
        onOpenChange={change}
        title="Install again"
        description="The model is removed and downloaded again: 1.9 GB."
        confirmLabel="Install"
        destructive={false}
        onConfirm={async () => {
          // Keeps the promise pending for 1.5 seconds, long enough to see the dialog while it
          // waits for an answer.
          await new Promise((done) => setTimeout(done, 1500));
          // Thrown inside an async function, so the dialog receives a rejected promise and not a
          // synchronous error. The other question returns undefined at once and has no such wait.
          throw new Error('The model is in use. Stop the running take first.');
        }}
      />
      <CommandPalette open={shown === 'palette'} onOpenChange={change} />
    </Section>
  );
}

/**
 * Each name is both the key and the visible text, so they must differ. The list also has to keep
 * at least one entry, because the search field points at the option with index 0.
 */
const commands = ['Voice cloning', 'Voice design', 'Saved voices'];

/**
 * Open state belongs to the caller; the palette only passes both props on to the dialog, so it
 * closes through the same handler as the others.
 */
function CommandPalette(props: { open: boolean; onOpenChange: (open: boolean) => void }) {
  // The ids tie the parts together. "kit-commands" must be the same on the search field and the
  // list, and activeId must name the option drawn as active: index 0 gives "kit-command-0" and is
  // the only one with active true. The highlight is fixed there, so a change to one place needs
  // the other too. The title is hidden from view but still names the dialog for screen readers.
  return (
    <Dialog {...props}>
      <DialogContent showCloseButton={false} className="gap-0 overflow-hidden p-0 sm:max-w-xl">
        <DialogTitle className="sr-only">Search</DialogTitle>
        <CommandSearch controls="kit-commands" activeId="kit-command-0" aria-label="Search" placeholder="Search" />
        <CommandList id="kit-commands" aria-label="Search">
          <CommandCaption>Workspaces</CommandCaption>
          {commands.map((command, at) => (
            <CommandOption key={command} id={`kit-command-${at}`} active={at === 0}>
              <Fingerprint />
              <span className="truncate">{command}</span>
            </CommandOption>
          ))}
        </CommandList>
      </DialogContent>
    </Dialog>
  );
}

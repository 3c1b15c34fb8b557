/*
 * Offers buttons and a menu that write markup into the manuscript's field. Each tool is a
 * `Compose` function, which turns the selected words into a snippet and says where the caret goes;
 * `insert` does the rest for all of them. It finds a range that tears no mark apart, types the
 * snippet over it and then sets the selection. What the active engine can express decides whether
 * the emotion tool works and which reactions can be chosen.
 */
import {
  Bold,
  CaseUpper,
  ChevronDown,
  CirclePause,
  Fingerprint,
  HeartPulse,
  Pilcrow,
  Rabbit,
  Smile,
  Turtle,
  type LucideIcon,
} from 'lucide-react';
import { useRef, type ComponentProps, type RefObject } from 'react';
import { Menu, MenuContent, MenuItem } from '#page/components/ui/menu.tsx';
import { Toolbar, ToolbarButton } from '#page/components/ui/toolbar.tsx';
import { useTranslation, type PlainKey } from '#page/i18n/index.ts';
import { useEngines } from '#page/lib/engines/engines.ts';
import { KNOWN_TAGS } from '#shared/utils/manuscript/expression-tags.ts';
import { useCrowded } from '#page/lib/layout/use-crowded.ts';
import { chapterHeadingSnippet } from '#page/lib/longform/script-analysis.ts';
import { typeInto } from '#page/speech/composer/type-over.ts';
import { engineShortName, expressionCaps } from '#page/speech/generation/expression-caps.ts';
import { ReactionRows } from '#page/speech/generation/reaction-rows.tsx';
import { useUnfeelingNote } from '#page/speech/generation/use-unfeeling-note.ts';
import { besideMarks } from './beside-marks.ts';

/** What takes the place of the selection, and what is selected afterwards, counted from the snippet's beginning. */
interface Snippet {
  text: string;
  /**
   * Equal numbers place a bare caret; different ones select what lies between, as with a name that
   * is to be typed over.
   */
  caret: readonly [start: number, end: number];
}
/**
 * `value` is the whole text and `start` the place of insertion in it; just the chapter heading
 * needs them, since its snippet depends on what is around it.
 */
type Compose = (selected: string, value: string, start: number) => Snippet;

/** Stands before the selected words, which stay selected. */
const token =
  (tag: string): Compose =>
  (selected) => ({ text: tag + selected, caret: [tag.length, tag.length + selected.length] });

/**
 * NAME takes up 7 to 11 of these 12 characters, and that is the range which `voice` selects,
 * leaving the closing bracket out.
 */
const VOICE = '[voice:NAME]';
/** Speaks the selected words, or all that follows; its name is to be typed over. */
const voice: Compose = (selected) => ({
  text: selected ? `${VOICE}${selected}[voice:]` : VOICE,
  caret: [VOICE.indexOf('NAME'), VOICE.length - 1],
});

/**
 * With words selected the caret goes behind the closing tag; without any it goes between the tags.
 * For 'slow' around 'word' that is 17, the length of the whole; around nothing it is 4 + 2 = 6,
 * just behind `[slow]`.
 */
const wrap =
  (tag: string): Compose =>
  (selected) => {
    const text = `[${tag}]${selected}[/${tag}]`;
    const caret = selected ? text.length : tag.length + 2;
    return { text, caret: [caret, caret] };
  };

/** Begins with the selected words; its title is to be typed. */
const chapter: Compose = (selected, value, start) => {
  const heading = chapterHeadingSnippet(value, start);
  // Counts to the end of the visible heading and one blank further, so the title is typed on the
  // heading's line and not after the line breaks that may follow. A snippet of `# ` and a line
  // break would give 1 + 1 = 2.
  const caret = heading.trimEnd().length + 1;
  return { text: heading + selected, caret: [caret, caret] };
};

/**
 * The caret goes to 9 of its 10 characters, just before the closing bracket, where the emotion is
 * typed. Around selected words the same empty mark also stands at the end.
 */
const EMOTION = '[emotion:]';
const emotion: Compose = (selected) => ({
  text: selected ? EMOTION + selected + EMOTION : EMOTION,
  caret: [EMOTION.length - 1, EMOTION.length - 1],
});

/**
 * Shown in this order; the first one is set flush with the edge. The labels are also the React
 * keys, so each may occur once.
 */
const TOOLS: readonly [label: PlainKey, icon: LucideIcon, compose: Compose][] = [
  ['audiobook.insert_chapter', Pilcrow, chapter],
  ['audiobook.insert_pause', CirclePause, token('[pause 0.5s]')],
  ['audiobook.insert_voice', Fingerprint, voice],
  ['audiobook.insert_slow', Turtle, wrap('slow')],
  ['audiobook.insert_fast', Rabbit, wrap('fast')],
  ['audiobook.insert_emphasis', Bold, wrap('emphasis')],
  ['audiobook.insert_spell', CaseUpper, wrap('spell')],
];

interface AudiobookMarkupToolbarProps {
  textareaRef: RefObject<HTMLTextAreaElement | null>;
  disabled: boolean;
}

/** Writes the markup, so that nobody has to know it. What it writes joins the field's own history. */
export function AudiobookMarkupToolbar({ textareaRef, disabled }: AudiobookMarkupToolbarProps) {
  const { t } = useTranslation();
  const { activeTts } = useEngines();
  const caps = expressionCaps(activeTts);
  const engine = engineShortName(activeTts) || t('engineSidebar.tts');
  const unfeelingNote = useUnfeelingNote();

  function insert(compose: Compose) {
    const field = textareaRef.current;
    if (!field) return;
    const { value } = field;
    // The range can differ from the selection, so the selected words are cut from the text by
    // `start` and `end` and not by the field's own offsets.
    const [start, end] = besideMarks(value, field.selectionStart, field.selectionEnd);
    const { text, caret } = compose(value.slice(start, end), value, start);
    typeInto(field, text, start, end);
    // Comes after the typing, since it counts in the new text. A pause mark of 12 characters put
    // at 40 before 5 selected words' letters selects 52 to 57.
    field.setSelectionRange(start + caret[0], start + caret[1]);
  }

  // Whoever has put something in writes on; whoever only looked is back at the tool.
  const reacted = useRef(false);
  // The flag is set before the menu closes, because `finalFocus` reads it then to choose between
  // the manuscript and the button. Opening the menu clears it.
  const react = (tag: string) => {
    reacted.current = true;
    insert(token(tag));
  };
  const row = useRef<HTMLDivElement>(null);
  useCrowded(row);
  // These follow the engine's own tags in the menu, so a position from `caps.tags.length` on means
  // a tag that the engine lacks, and its item is disabled.
  const foreign = KNOWN_TAGS.filter((tag) => !caps.tags.includes(tag));
  return (
    <Toolbar ref={row} aria-label={t('audiobook.markup_toolbar')} disabled={disabled} className="pb-2">
      {TOOLS.map(([label, Icon, compose], at) => (
        <Tool
          key={label}
          icon={Icon}
          label={t(label)}
          className={at === 0 ? 'flush-start' : undefined}
          onClick={() => insert(compose)}
        />
      ))}
      <Tool
        icon={HeartPulse}
        label={t('cloneEmotion.title')}
        {...(caps.emotion === 'none'
          ? { 'aria-disabled': true, title: unfeelingNote(engine) }
          : { onClick: () => insert(emotion) })}
      />
      <Menu onOpenChange={(open) => open && (reacted.current = false)}>
        <Tool icon={Smile} label={t('audiobook.insert_reactions')} menu />
        <MenuContent
          className="max-h-[min(24rem,var(--available-height))] w-104 max-w-[calc(100vw-1rem)]"
          finalFocus={() => (reacted.current ? textareaRef.current : true)}
        >
          <ReactionRows tags={[...caps.tags, ...foreign]}>
            {(tag, at) => (
              <MenuItem key={tag} dir="ltr" disabled={at >= caps.tags.length} onClick={() => react(tag)}>
                {tag}
              </MenuItem>
            )}
          </ReactionRows>
          {foreign.length > 0 && (
            <p className="px-2 py-1.5 text-xs text-muted-foreground">{t('expression.tags_unsupported', { engine })}</p>
          )}
        </MenuContent>
      </Menu>
    </Toolbar>
  );
}

interface ToolProps extends ComponentProps<typeof ToolbarButton> {
  icon: LucideIcon;
  label: string;
}

/**
 * `props` comes after `title`, so a tool can replace the label as its tooltip; the emotion tool
 * does so to say why it can't be used.
 */
const Tool = ({ icon: Icon, label, menu, ...props }: ToolProps) => (
  <ToolbarButton title={label} menu={menu} {...props}>
    <Icon aria-hidden />
    <span className="in-data-crowded:sr-only">{label}</span>
    {menu && <ChevronDown aria-hidden className="text-icon-muted" />}
  </ToolbarButton>
);

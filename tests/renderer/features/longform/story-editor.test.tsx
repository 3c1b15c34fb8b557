/*
 * Drives the stories page in a browser, and reads most results from the stories draft in the
 * longform session, where lines, cast and speeds are kept. show() lays the given draft over a
 * blank one, registers the backend's answers, mounts the page and waits until the voices are
 * listed. It returns an array that goes on filling with the form fields of each request to speak,
 * so a test can look into it after pressing a button. Lines are addressed by their place, counted
 * from 0.
 */
import { Outlet, type RouteComponent } from '@tanstack/react-router';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { AppShell } from '#page/app/shell/app-shell.tsx';
import { StoriesPage } from '#page/features/longform/longform-page.tsx';
import { setAppLanguage, tr } from '#page/i18n/index.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { blankLongformDraft, type LongformDraft, type StoryTrack } from '#page/lib/longform/draft.ts';
import { editLongform, longformSession } from '#page/lib/longform/longform-session.ts';
import { bridgeDouble } from '#tests/support/page/bridge.ts';
import { answerRequests } from '#tests/support/page/requests.ts';
import { showStudio } from '#tests/support/page/studio.tsx';
import { toneUrl } from '#tests/support/page/tone.ts';
import { voice } from '#tests/support/page/voices.ts';

beforeEach(() => queryClient.clear());
afterEach(() => vi.unstubAllGlobals());

/**
 * Ida speaks with the voice Ines, so her lines show Ines on their chip and send it as profile_id.
 */
const cast = [
  { id: 'ida', name: 'Ida', profileId: 'Ines' },
  { id: 'henning', name: 'Henning', profileId: null },
];
/**
 * The text doubles as the id, so lines within one story need different texts unless more gives an
 * id.
 */
const line = (text: string, more: Partial<StoryTrack> = {}): StoryTrack => ({
  id: text,
  text,
  character: '',
  profileId: null,
  ...more,
});

const Bare = () => (
  <main className="@container/workspace flex h-dvh flex-col">
    <Outlet />
  </main>
);

async function show(
  draft: Partial<LongformDraft> = {},
  answers: Parameters<typeof answerRequests>[0] = {},
  frame: RouteComponent = Bare,
) {
  // The blank draft comes first, so nothing is left over from the test before. Mara is the voice
  // for lines without a speaker.
  editLongform('stories', { ...blankLongformDraft(), voice: 'Mara', ...draft });
  const spoken: Record<string, FormDataEntryValue>[] = [];
  // Loaded once and given as the body of each answer, which works because a Blob, unlike a stream,
  // can be read again.
  const sound = await (await fetch(toneUrl())).blob();
  answerRequests({
    'GET /engines': { body: { tts: { active: 'dedirarur', backends: [{ id: 'dedirarur', available: true }] } } },
    'GET /audiobook/jobs': { body: { jobs: [] } },
    'GET /profiles': { body: ['Mara', 'Ines'].map((name) => voice(name)) },
    'POST /generate': async (request) => {
      // Form fields arrive as text, so the tests compare speeds with '1.2' and not with 1.2.
      spoken.push(Object.fromEntries(await request.formData()));
      return { body: sound };
    },
    ...answers,
  });
  await showStudio({ pages: { '/stories': StoriesPage, '/gallery': () => null }, frame });
  // Without the voices a chip or a list could still be empty when the test begins to click.
  await expect.element(page.getByRole('option', { name: 'Mara' })).toBeVisible();
  return spoken;
}
const story = () => longformSession.getState().drafts.stories;
const texts = () => story().lines.map(({ text }) => text);
const button = (name: string) => page.getByRole('button', { name, exact: true });
const field = (place = 0) => page.getByPlaceholder(tr('stories.linePlaceholder')).nth(place);
const select = async (start: number, end: number, place = 0) => {
  // findElement waits until the line is drawn, which element() would not do.
  const area = (await field(place).findElement()) as HTMLTextAreaElement;
  area.focus();
  area.setSelectionRange(start, end);
};
const voiceChip = (name: string) => button(tr('stories.voiceChip', { name }));

test('a story is written, split, joined and put in order from the keyboard alone', async () => {
  await show();
  await button(tr('stories.addFirst')).click();
  // Three steps to the left put the caret before “two”. Enter splits there, and the space between
  // the words is dropped.
  await userEvent.keyboard('One two{ArrowLeft}{ArrowLeft}{ArrowLeft}{Enter}');
  expect(texts()).toEqual(['One', 'two']);
  // The caret begins in the new line and then goes up to “One”. The “?” after the move proves that
  // focus and caret travelled with the line.
  await userEvent.keyboard('and {ArrowUp}!{Alt>}{ArrowDown}{/Alt}?');
  expect(texts()).toEqual(['and two', 'One!?']);
  // Backspace at the start joins a line to the one above with a space between. The caret stands
  // behind that space, which is why the comma follows it.
  await userEvent.keyboard('{Home}{Backspace}, ');
  expect(texts()).toEqual(['and two , One!?']);
});

test('a line that moves far through a long story stays in sight, and what is typed next stands below it', async () => {
  await show({ lines: Array.from({ length: 40 }, (_, at) => line(`Line ${at}`)) });
  await select(6, 6);
  await userEvent.keyboard(`{Alt>}${'{ArrowDown}'.repeat(18)}{/Alt}{Enter}Next`);
  expect(texts().slice(17, 21)).toEqual(['Line 18', 'Line 0', 'Next', 'Line 19']);
  expect(document.activeElement).toHaveValue('Next');
  await expect.element(page.elementLocator(document.activeElement!)).toBeInViewport();
});

test('in a low window a story scrolls with its page, and still draws only the lines in view', async () => {
  await show({ lines: Array.from({ length: 200 }, (_, at) => line(`Line ${at}`)) }, {}, AppShell);
  await page.viewport(680, 425);
  const box = document.querySelector('[data-slot=page]')!;
  const shown = () => document.querySelectorAll('[data-slot=story-line]').length;
  // The height counts all 200 lines, at more than 60 pixels each, although few of them are in the
  // document. Scrolling to the middle below relies on that.
  await expect.poll(() => box.scrollHeight).toBeGreaterThan(200 * 60);
  box.scrollTop = box.scrollHeight / 2;
  await expect.element(page.getByRole('textbox', { name: /^Script 100, / })).toBeInViewport();
  expect(shown()).toBeLessThan(40);
  box.scrollTop = box.scrollHeight;
  await expect.element(button(tr('stories.addLine'))).toBeInViewport();
});

test('words never change their speaker when two lines are joined', async () => {
  await show({ cast, lines: [line('One', { character: 'ida' }), line('Two'), line('', { character: 'ida' })] });
  // The second line has no speaker and the first has Ida, so joining them would put words into her
  // mouth. Backspace does nothing here.
  await select(0, 0, 1);
  await userEvent.keyboard('{Backspace}');
  expect(texts()).toEqual(['One', 'Two', '']);
  // The third line has another speaker too, but no words that could change theirs, so it may go.
  // The full stop shows that the caret went to the end of “Two”.
  await select(0, 0, 2);
  await userEvent.keyboard('{Backspace}.');
  expect(texts()).toEqual(['One', 'Two.']);
});

test('pasted words find their speakers, who keep the voices they have', async () => {
  await show({ cast, lines: [line('Before')] });
  await button(tr('stories.pasteSplit')).click();
  const paste = page.getByRole('textbox', { name: tr('stories.pasteSplit') });
  // A name without any words makes no line, and the story stays as it is.
  await paste.fill('[Nobody]');
  await button(tr('stories.autocast')).click();
  await expect.element(page.getByText(tr('stories.autocastEmpty'))).toBeVisible();
  expect(texts()).toEqual(['Before']);

  // “IDA” is taken for the Ida of the cast despite the capitals. The second line becomes two, Bo's
  // words and the rest for the narrator, so there are three lines and three speakers.
  await paste.fill('IDA: Look.\n"Where?" asked Bo.');
  await button(tr('stories.autocast')).click();
  await expect.element(page.getByText(tr('stories.autocastDone', { lines: 3, count: 3 }))).toBeVisible();
  await expect.element(paste).toHaveValue('');
  const { lines, cast: members } = story();
  // Lines hold the id of their speaker, so the name is looked up in the cast. The line without a
  // speaker gives undefined.
  const nameOf = (id: string) => members.find((member) => member.id === id)?.name;
  expect(lines.map(({ character, text }) => [nameOf(character), text])).toEqual([
    [undefined, 'Before'],
    ['Ida', 'Look.'],
    ['Bo', 'Where?'],
    ['Narrator', 'asked Bo.'],
  ]);
  expect(members.find(({ id }) => id === 'ida')?.profileId).toBe('Ines');
});

test('a text file needs no speech service, and asks before it replaces text that waits to become lines', async () => {
  await show({ lines: [line('Hello')] });
  const box = page.getByRole('textbox', { name: tr('stories.pasteSplit') });
  const upload = (text: string) =>
    page
      .getByLabelText(tr('audiobook.import'))
      .last()
      .upload(new File([text], 'fog.txt'));
  // No answer is registered for an import, so the page has to read the file itself. The box is
  // empty, so nothing is asked.
  await upload('[Anna]: Fog.');
  await expect.element(box).toHaveValue('[Anna]: Fog.');
  await box.click();
  await userEvent.keyboard('{Control>}a{/Control}Rain.');
  await upload('Snow.');
  await expect.element(button(tr('stories.importConfirm'))).toBeVisible();
  expect(story().importText).toBe('Rain.');
  await button(tr('stories.importConfirm')).click();
  await expect.element(box).toHaveValue('Snow.');
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  await box.click();
  // Undo must not lead back to “Rain.”, which the file has replaced, nor change the lines of the
  // story.
  await userEvent.keyboard('{Control>}z{/Control}{Control>}z{/Control}');
  expect([story().importText, ...texts()]).toEqual(['Snow.', 'Hello']);
});

test('a line that was removed comes back where it stood, by the notice or by Ctrl+Z', async () => {
  await show({ lines: ['One', 'Two', 'Three'].map((text) => line(text)) });
  // The second round starts from the story that the first one restored, so it also needs the first
  // undo to be complete.
  for (const undo of [
    () => page.getByRole('button', { name: tr('segmentEditing.undo') }).click(),
    () => userEvent.keyboard('{Control>}z{/Control}'),
  ]) {
    await select(0, 0, 1);
    await button(tr('stories.removeLine')).nth(1).click();
    await expect.poll(() => texts()).toEqual(['One', 'Three']);
    await undo();
    await expect.poll(() => texts()).toEqual(['One', 'Two', 'Three']);
  }
});

test('what a line holds is said where the caret stands, and can be undone', async () => {
  await show({ cast, lines: [line('One two three', { character: 'ida' })] });
  await select(4, 7);
  // The chip names the voice that speaks at the caret, here Ida's. The choice encloses the
  // selected word, and [voice:default] leads back to the line's own voice.
  await voiceChip('Ines').click();
  await page
    .getByRole('listbox', { name: tr('stories.inlineVoice') })
    .getByText('Mara')
    .click();
  expect(texts()).toEqual(['One [voice:Mara]two[voice:default] three']);
  // The caret stands behind “two” but before the closing mark, so what is typed next is still
  // spoken by Mara.
  await userEvent.keyboard('!');
  expect(texts()).toEqual(['One [voice:Mara]two![voice:default] three']);
  // Control is held for both presses: the first takes back the “!”, the second both marks at once.
  await userEvent.keyboard('{Control>}zz{/Control}');
  expect(texts()).toEqual(['One two three']);

  // The caret stands directly behind “One”, so the sigh brings a space of its own in front.
  await select(3, 3);
  await button(tr('stories.toneChip', { speed: '1.00×' })).click();
  await button(tr('stories.tones.sigh')).click();
  expect(texts()).toEqual(['One [sigh] two three']);
});

test('a line is heard in its own voices and speed, until the story changes', async () => {
  const spoken = await show({
    cast,
    globalSpeed: 1.2,
    lines: [line('[voice:Mara]One[voice:default] two', { character: 'ida' }), line('Three', { speed: 0.9 })],
  });
  const hear = (place: number) => button(tr('stories.preview')).nth(place).click();
  await hear(0);
  // Whether the sound already plays or not decides which of the two names the button has, so
  // either is accepted.
  const player = page.getByRole('button', { name: tr('player.play') }).or(button(tr('player.pause')));
  await expect.element(player).toBeVisible();
  // One line becomes two requests, one for each voice. After [voice:default] it is Ida's Ines
  // again, and not the story's Mara.
  expect(spoken).toMatchObject([
    { text: 'One', profile_id: 'Mara', speed: '1.2', num_step: '32' },
    { text: 'two', profile_id: 'Ines', speed: '1.2' },
  ]);
  await hear(1);
  // A line's own speed replaces that of the story. Multiplied, the two would give 1.08.
  await expect.poll(() => spoken[2]).toMatchObject({ text: 'Three', profile_id: 'Mara', speed: '0.9' });
  await expect.element(player).toBeVisible();
  await field(0).fill('Other words');
  await expect.element(player).not.toBeInTheDocument();
});

test('a line that is being spoken can be stopped without a word, and the focus stays', async () => {
  // Never answers, and fails only when the request is aborted, as a real fetch does.
  const speakForEver = ({ signal }: Request) =>
    new Promise<never>((_, reject) => signal.addEventListener('abort', () => reject(signal.reason as Error)));
  await show({ lines: [line('One')] }, { 'POST /generate': speakForEver });
  const hear = button(tr('stories.preview'));
  (await hear.findElement()).focus();
  await userEvent.keyboard('{Enter}');
  await expect.element(field()).toBeDisabled();
  // The field is disabled during speech, but the button that was pressed keeps the focus, so the
  // keyboard doesn't lose its place.
  await expect.element(hear).toHaveFocus();
  await button(tr('common.stop')).click();
  await expect.element(field()).toBeEnabled();
  // An abort that was asked for must not be shown as an error.
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
});

test('each character can be saved by themselves, as WAV where no MP3 can be made', async () => {
  const saveData = vi.fn(() => Promise.resolve({ canceled: true as const }));
  bridgeDouble({ files: { saveData } });
  await show({
    cast: [{ id: 'radio', name: 'Radio: 1/2', profileId: 'Ines' }],
    lines: [line('# One'), line('Ahoy', { character: 'radio' }), line('It was night.')],
    format: 'mp3',
  });
  await button(tr('stories.stems')).click();
  const make = await button(tr('stories.stems')).last().findElement();
  // The position of the button is measured next, and would be wrong while the menu still moves.
  await Promise.all(document.getAnimations().map(({ finished }) => finished));
  make.focus();
  // As in a longer story, with its player below.
  document.querySelector('main')!.style.height = `${make.getBoundingClientRect().bottom}px`;
  await userEvent.keyboard('{Enter}');
  // The page now ends right below the button, so the list that opens under it has to be scrolled
  // fully into view.
  await expect.element(button(tr('stories.speakerNone')).last()).toBeInViewport({ ratio: 1 });
  await button('Radio: 1/2').last().click();
  // The colon and the slash each become an underscore. The ending is .wav although the draft asks
  // for mp3, which the note checked below explains.
  await expect.poll(() => saveData.mock.calls).toMatchObject([[{ suggestedName: 'story-1-Radio_ 1_2.wav' }]]);
  await expect.element(button(tr('stories.speakerNone'))).toBeVisible();
  await expect.element(page.getByText(tr('stories.mp3Fallback'))).toBeVisible();
});

test('a character who goes leaves the lines behind, and one press evens out all speeds', async () => {
  await show({ cast, lines: [line('One', { character: 'ida', speed: 0.8 }), line('Two', { character: 'henning' })] });
  await page.getByText(tr('stories.cast'), { exact: true }).click();
  await button(tr('stories.removeCharacter')).first().click();
  await button(tr('stories.global_speed_apply')).click();
  expect(story().cast).toMatchObject([{ name: 'Henning' }]);
  // Ida's line keeps its words and merely loses its speaker. A speed of null means that the line
  // has none of its own, so 0.8 is gone.
  expect(story().lines).toMatchObject([
    { text: 'One', character: '', speed: null },
    { text: 'Two', character: 'henning', speed: null },
  ]);
});

test('the way to more voices stands where one is chosen for a character', async () => {
  await show({ cast });
  await page.getByText(tr('stories.cast'), { exact: true }).click();
  await voiceChip('Ines').click();
  await page.getByRole('link', { name: tr('nav.gallery') }).click();
  // The first # belongs to the router, which keeps its path in the hash. The second leads to the
  // place within that page.
  await expect.poll(() => location.hash).toBe('#/gallery#character-1');
});

test('a narrator whom nobody has named has a name in each language', async () => {
  await show();
  await button(tr('audiobook.load_sample')).click();
  await page.getByText(tr('stories.cast'), { exact: true }).click();
  // A function, because the label of the field changes with the language too and has to be looked
  // up again.
  const name = () => page.getByRole('textbox', { name: tr('stories.characterName') }).first();
  await expect.element(name()).toHaveValue(tr('stories.speakerNone'));
  await setAppLanguage('de');
  await expect.element(name()).toHaveValue('Erzähler');
  await expect.element(button(tr('stories.speakerChip', { name: 'Erzähler' })).first()).toBeInTheDocument();
  await name().fill('Nora');
  // The given name stays in the other language, and the tests after this one find English again.
  await setAppLanguage('en');
  await expect.element(name()).toHaveValue('Nora');
});

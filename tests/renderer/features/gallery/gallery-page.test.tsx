/*
 * Drives the gallery page in a browser and follows voices from there into voice design, cloning,
 * the stories and the audiobook. `show` scripts the backend and mounts the page beside routes that
 * only print a word, so `Designing` or `Telling` on screen proves where a click led. It hands back
 * the growing list of request lines, from which tests read what was asked and what was not. The
 * outcome lies in stores the pages share: the design draft, the clone settings and the longform
 * session. They outlive a test, so a test that depends on their former content sets it first.
 */
import { Outlet } from '@tanstack/react-router';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { favoriteCatalogue } from '#page/features/gallery/archetypes/catalogue.ts';
import { GalleryPage } from '#page/features/gallery/gallery-page.tsx';
import { tr } from '#page/i18n/index.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { cloneSettingsStore } from '#page/lib/clone-settings.ts';
import { editLongform, longformSession } from '#page/lib/longform/longform-session.ts';
import { notifyStorageKey } from '#page/lib/storage/on-storage-key.ts';
import { readDesignDraft, writeDesignDraft } from '#page/lib/voices/design-draft-store.ts';
import { answerRequests } from '#tests/support/page/requests.ts';
import { showStudio } from '#tests/support/page/studio.tsx';
import { voice } from '#tests/support/page/voices.ts';

const FAVORITES = 'ondrelle.gallery.favorites.v1';

function store(favorites: unknown) {
  localStorage.setItem(FAVORITES, JSON.stringify(favorites));
  // The browser sends no storage event to the window that did the writing, so readers of this key
  // have to be told by hand.
  notifyStorageKey(FAVORITES);
}
beforeEach(() => {
  // Answers cached by the last test would otherwise be shown in place of those scripted for the
  // next.
  queryClient.clear();
  store([]);
});
afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

const archetype = (id: string) => ({ id, name: `Voice ${id}`, instruct: 'female, low pitch' });
/**
 * total counts the whole catalogue and not this page; one item out of a total of 2 is what brings
 * up the button for more.
 */
const list = (items: object[], total = items.length, offset = 0) => ({ body: { items, offset, total } });

async function show(answers: Parameters<typeof answerRequests>[0], view?: 'community' | 'imports') {
  // The test's own answers are spread last, so one with the same key replaces the default.
  const requests = answerRequests({
    'GET /archetypes': list([archetype('a'), archetype('b')]),
    'GET /archetypes/categories': { body: [{ id: 'calm', name: 'Calm' }] },
    'GET /profiles': { body: [] },
    ...answers,
  });
  await showStudio({
    pages: {
      '/gallery': GalleryPage,
      '/design': () => 'Designing',
      '/clone': () => 'Cloning',
      '/stories': () => 'Telling',
      '/audiobook': () => 'Narrating',
    },
    frame: () => (
      <main className="@container/workspace flex h-dvh flex-col">
        <Outlet />
      </main>
    ),
  });
  if (view) await button(tr(`gallery.zone_${view}`)).click();
  return requests;
}
/**
 * Without `exact`, part of a name would match too, and buttons on the tiles carry the voice's name
 * after their label.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
const tiles = () => page.getByRole('article');
/**
 * Gives the query strings in the order they were asked. The question mark after the path keeps
 * `/archetypes/categories` from counting as `/archetypes`.
 */
const asked = (requests: string[], path: string) =>
  requests.filter((line) => line.startsWith(`${path}?`)).map((line) => line.slice(path.length + 1));

test('voices are narrowed by search, kind and details, and come page by page', async () => {
  // The second page starts at 1, the number of voices already received, and not at the limit of
  // 60.
  const requests = await show({
    'GET /archetypes?q=&use_case=&offset=0&limit=60': list([archetype('a')], 2),
    'GET /archetypes?q=&use_case=&offset=1&limit=60': list([archetype('b')], 2, 1),
  });
  await button(tr('gallery.load_more')).click();
  await expect.poll(() => tiles().elements()).toHaveLength(2);
  await expect.element(button(tr('gallery.load_more'))).not.toBeInTheDocument();

  await button(tr('clone.opt_whisper')).click();
  await button('Calm').click();
  await page.getByRole('searchbox').fill(' old man ');
  const narrowed = 'whisper=true&q=old+man&use_case=calm&offset=0&limit=60';
  // Each filter can send a request of its own, so only the latest one is compared. It has the
  // spaces around the words removed and starts again at offset 0.
  await expect.poll(() => asked(requests, 'GET /archetypes').at(-1)).toBe(narrowed);
  // A visit to another zone must not lose the filters: the words are back in the field, and taking
  // `whisper` away leaves the rest of the query as it was.
  await button(tr('gallery.zone_imports')).click();
  await button(tr('gallery.zone_archetypes')).click();
  await expect.element(page.getByRole('searchbox')).toHaveValue('old man');
  await button(tr('clone.opt_whisper')).click();
  await expect.poll(() => asked(requests, 'GET /archetypes').at(-1)).toBe(narrowed.replace('whisper=true&', ''));
  await button(tr('gallery.reset')).click();
  await expect.element(page.getByRole('searchbox')).toHaveValue('');
  await expect.poll(() => tiles().elements()).toHaveLength(2);
});

test('stars last, and are found wherever in the catalogue they stand', async () => {
  // The stored list is deliberately untidy: a number, a double, and an id that no voice on the
  // page has.
  store(['x', 3, 'b', 'x']);
  await show({});
  const star = button(`${tr('gallery.favorite')}: Voice b`);
  await expect.element(star).toHaveAttribute('aria-pressed', 'true');
  await button(tr('gallery.favorites')).click();
  await expect.poll(() => tiles().elements()).toHaveLength(1);
  await star.click();
  await expect.element(page.getByText(tr('gallery.no_matches'))).toBeVisible();
  // Removing b writes the tidied list. The number and the second x are gone, but x itself is kept
  // although this catalogue does not show it.
  expect(localStorage.getItem(FAVORITES)).toBe('["x"]');

  const all = Array.from({ length: 1200 }, (_, at) => archetype(String(at)));
  const requests = answerRequests({
    'GET /archetypes': (request) => {
      // At most 500 voices come at a time, so 1200 take three requests, at 0, 500 and 1000.
      const offset = Number(new URL(request.url).searchParams.get('offset'));
      return list(all.slice(offset, offset + 500), 1200, offset);
    },
  });
  const filters = { query: '', category: '', facets: {} };
  // All 1200 come back although hardly any are starred, so picking out the favorites is left to
  // the caller.
  expect(await favoriteCatalogue(filters, new AbortController().signal)).toHaveLength(1200);
  expect(requests).toHaveLength(3);
});

test('a gallery voice opens in voice design with nothing of the last one but the words', async () => {
  // Of this draft only the text may survive; the description and the profile belong to the voice
  // before.
  writeDesignDraft({ ...readDesignDraft(), text: 'Good evening', description: 'A shy boy', profileId: 'old' });
  const added = voice('new', { kind: 'design', seed: 5, vd_states: '{"Gender":"female"}', language: 'English' });
  // The answer is a function that reads this flag at each request, so the same button can fail
  // first and work later.
  let failing = true;
  await show({
    'POST /archetypes/a/use': () =>
      failing ? { status: 500, body: { detail: 'Full' } } : { body: { profile_id: 'new' } },
    'GET /profiles': { body: [added] },
  });
  const use = button(`${tr('gallery.use_voice')} Voice a`);
  await expect.element(use).toBeVisible();
  (await use.findElement()).focus();
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByText(tr('gallery.use_failed', { message: 'Full' }))).toBeVisible();
  failing = false;
  // Nothing is focused again in between: the failure has to leave the focus on the button for a
  // second Enter to work.
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByText('Designing')).toBeVisible();
  expect(readDesignDraft()).toMatchObject({ text: 'Good evening', description: '', profileId: 'new', seed: 5 });
  // The voice's vd_states name only a gender, so the pitch falls to Auto.
  expect(readDesignDraft().attrs).toMatchObject({ Gender: 'female', Pitch: 'Auto' });
  // The voice's English is not carried over into the clone settings.
  expect(cloneSettingsStore.getState().language).toBe('Auto');
});

test('a voice joins the cast of the story once, and narrates the audiobook, unless one is being made', async () => {
  // `true` replaces the whole state, so no cast, audiobook voice or running job is left from
  // another test.
  longformSession.setState(longformSession.getInitialState(), true);
  editLongform('stories', { cast: [{ id: 'ida', name: 'Ida', profileId: null }] });
  const requests = await show({
    'POST /archetypes/a/use': { body: { profile_id: 'new' } },
    'GET /profiles': { body: [voice('new')] },
  });
  const more = tiles()
    .first()
    .getByRole('button', { name: tr('gallery.more_actions') });
  // The stories are chosen twice on purpose: the second time must find the voice already in the
  // cast.
  for (const [choice, place] of [
    ['gallery.use_in_stories', 'Telling'],
    ['gallery.use_in_stories', 'Telling'],
    ['gallery.set_audiobook_default', 'Narrating'],
  ] as const) {
    await more.click();
    await page.getByRole('menuitem', { name: tr(choice) }).click();
    await expect.element(page.getByText(place)).toBeVisible();
    location.hash = '/gallery';
  }
  // Whoever came for a character gets back to the story with the voice.
  const cast = () => longformSession.getState().drafts.stories.cast.map(({ name, profileId }) => [name, profileId]);
  // Taken after all three choices and compared further down: the voice joined once, under its own
  // name, and Ida still has none.
  const before = cast();
  const forIda = page.getByText(tr('dub.casting_assign_to', { speaker: 'Ida' }));
  location.hash = '/gallery#character-1';
  await expect.element(forIda).toBeVisible();
  // Cancelling withdraws the offer to cast Ida, so the address has to be opened anew before a
  // voice is chosen.
  await page.getByRole('link', { name: tr('common.cancel') }).click();
  await expect.element(forIda).not.toBeInTheDocument();
  location.hash = '/gallery#character-1';
  await expect.element(forIda).toBeVisible();
  await button(`${tr('gallery.use_voice')} Voice a`).click();
  await expect.element(page.getByText('Telling')).toBeVisible();
  // The voice now fills Ida's empty place instead of joining as a further member.
  expect(cast()).toEqual([['Ida', 'new'], before[1]]);
  location.hash = '/gallery';
  const { audiobook } = longformSession.getState().drafts;
  expect(before).toEqual([
    ['Ida', null],
    ['new', 'new'],
  ]);
  expect(audiobook.voice).toBe('new');
  // An active audiobook run locks the menu, and the button's description has to say why.
  longformSession.setState({ active: 'audiobook' });
  await expect.element(more).toBeDisabled();
  await expect.element(more).toHaveAccessibleDescription(tr('dubWorkspace.storyBusy'));
  // Whoever is refused finds no new voice among the saved ones.
  const saves = () => requests.filter((request) => request === 'POST /archetypes/a/use').length;
  // Earlier choices have already posted, so only an unchanged count shows that the refusal comes
  // before the request that would save a profile.
  const saved = saves();
  location.hash = '/gallery#character-1';
  await expect.element(forIda).toBeVisible();
  await button(`${tr('gallery.use_voice')} Voice a`).click();
  await expect.element(page.getByText(tr('gallery.use_failed', { message: tr('sidebarTools.wait') }))).toBeVisible();
  expect(saves()).toBe(saved);
  location.hash = '/gallery';
  // The session outlives the test, and a run left active would refuse voices in the next one.
  longformSession.setState({ active: null });
});

test('a shared design opens without being saved, a shared recording as a cloned voice', async () => {
  writeDesignDraft({ ...readDesignDraft(), description: 'A shy boy' });
  // The preset consists of words alone, while the voice comes with a recording and its transcript;
  // that decides which page each opens.
  const items = [
    { id: '1', type: 'preset', name: 'Ada', instruct: 'female', language: 'French', author: 'a-b', license: 'CC0' },
    { id: '2', type: 'voice', name: 'Ben', audio: { ref_text: 'The harbour' } },
  ];
  const requests = await show(
    {
      'GET /community/items': { body: { items, offset: 0, total: 2, packs: [], languages: [] } },
      'POST /community/items/2/use': { body: { profile_id: 'Ben' } },
      'GET /profiles': { body: [voice('Ben', { ref_text: 'The harbour' })] },
    },
    'community',
  );
  await expect.element(page.getByRole('link', { name: 'a-b' })).toHaveAttribute('href', 'https://github.com/a-b');
  // The word stands only in the transcript of Ben's recording, so the search has to look there,
  // whatever the case or outer spaces.
  await page.getByRole('searchbox').fill(' HARBOUR ');
  await expect.poll(() => tiles().elements()).toHaveLength(1);
  await page.getByRole('searchbox').fill('');
  await button(tr('gallery.open_designer')).click();
  await expect.element(page.getByText('Designing')).toBeVisible();
  expect(readDesignDraft()).toMatchObject({ description: '', attrs: { Gender: 'female' } });
  // A design travels in the draft alone. The recording below needs a saved profile, whose id the
  // clone settings then hold.
  expect(requests.filter((line) => line.startsWith('POST'))).toEqual([]);
  history.back();
  await button(tr('gallery.zone_community')).click();
  await button(`${tr('gallery.use_voice')} Ben`).click();
  await expect.element(page.getByText('Cloning')).toBeVisible();
  expect(cloneSettingsStore.getState()).toMatchObject({ selectedProfileId: 'Ben', refText: 'The harbour' });
});

test('a voice can be shared only where there is a page for it', async () => {
  // The mock keeps a real window from opening and records the address it was given.
  const open = vi.spyOn(window, 'open').mockReturnValue(null);
  await show(
    {
      'GET /community/items': { body: { items: [], offset: 0, total: 0 } },
      'GET /community/submit-url?type=voice': { body: { url: 'https://example.org/share' } },
      'GET /community/submit-url?type=preset': { body: { url: 'file:///usr/bin/true' } },
    },
    'community',
  );
  await button(tr('gallery.submit_voice')).click();
  await expect.poll(() => open.mock.lastCall?.[0]).toBe('https://example.org/share');
  // The address given for presets is a local file and no web page, so no button is offered for it.
  await expect.element(button(tr('gallery.submit_preset'))).not.toBeInTheDocument();
});

test('links are fetched, words are searched for, and a failure leaves what was typed', async () => {
  // The first film has a space in its id, a title of 50 characters and 120 seconds, to exceed what
  // an import passes on.
  const films = [
    { video_id: 'v 1', title: 'x'.repeat(50), duration: '120' },
    { video_id: 'v2', title: 'Fog', duration: '9' },
  ];
  let broken = true;
  const requests = await show(
    {
      'GET /gallery/voices': { body: [] },
      'POST /gallery/download': () => (broken ? { status: 502, body: { detail: 'No film there' } } : { body: {} }),
      'POST /gallery/search/youtube': { body: { results: films } },
    },
    'imports',
  );
  const field = page.getByRole('searchbox');
  await field.fill('HTTPS://example.org/film');
  // A scheme in capitals still counts as a link, so this goes to the download and not to the word
  // search.
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByText('No film there')).toBeVisible();
  await expect.element(field).toHaveValue('HTTPS://example.org/film');
  broken = false;
  await button(tr('common.search')).last().click();
  // The field empties only once the download has worked; after the failure above it still held the
  // link.
  await expect.element(field).toHaveValue('');
  await field.fill('harbour');
  await userEvent.keyboard('{Enter}');
  // One at a time, and only once somebody presses does anything come from the net.
  for (const film of ['x'.repeat(50), 'Fog']) await button(`${tr('gallery.preview')} ${film}`).click();
  // Two previews were opened in turn, yet a single play button is found: the second preview took
  // the place of the first.
  await expect.element(page.getByRole('button', { name: tr('player.play'), exact: true })).toBeVisible();
  expect(document.querySelectorAll('iframe[src^=http]')).toHaveLength(0);
  await button(`${tr('common.close')} Fog`).click();
  await button(`${tr('gallery.import')} ${'x'.repeat(50)}`).click();
  // The link that failed, the same link again, and the film chosen here make three; the last is
  // the one looked at.
  await expect.poll(() => asked(requests, 'POST /gallery/download')).toHaveLength(3);
  const last = new URLSearchParams(asked(requests, 'POST /gallery/download')[2]);
  // The id `v 1` is escaped, 120 seconds are cut to 30 and the title of 50 characters to 40.
  expect(Object.fromEntries(last)).toMatchObject({
    video_url: 'https://www.youtube.com/watch?v=v%201',
    duration: '30',
    character_name: 'x'.repeat(40),
  });
});

test('a recording is deleted only after a question, whose answer no double click gives, and a bundle tells whose voice it is', async () => {
  // The answers below are functions over this array, so a DELETE that empties it shows in the next
  // listing.
  const recordings = [{ id: 'r', name: 'Harbour', duration: 12.34 }];
  let broken = true;
  await show(
    {
      'GET /gallery/voices': () => ({ body: recordings }),
      'DELETE /gallery/voices/r': () => ({ body: { gone: recordings.pop()?.id } }),
      'POST /personas/import': () =>
        broken ? { status: 400, body: { detail: 'No bundle' } } : { body: { name: 'Ada', verified_own_voice: false } },
    },
    'imports',
  );
  const bundle = new File(['x'], 'ada.kssvoice');
  const choose = page.getByLabelText(tr('gallery.import_persona')).first();
  await choose.upload(bundle);
  await expect.element(page.getByText('No bundle')).toBeVisible();
  await button(`${tr('gallery.trim')} Harbour`).click();
  await expect.element(page.getByText(tr('trimmer.audio_load_failed'))).toBeVisible();
  // Opening the trimmer takes away the earlier failure, so two unrelated messages do not stand
  // side by side.
  await expect.element(page.getByText('No bundle')).not.toBeInTheDocument();
  await button(tr('common.cancel')).first().click();

  const bin = button(`${tr('gallery.delete')} Harbour`);
  // The first click opens the question, and the second must not fall through to its confirming
  // button: the recording is still there.
  await bin.dblClick();
  expect(recordings).toHaveLength(1);
  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  (await bin.findElement()).focus();
  await userEvent.keyboard('{Enter}');
  // The question opens with the focus on cancel, so one Enter too many deletes nothing. Tab and
  // Enter then confirm on purpose.
  await expect.element(button(tr('common.cancel'))).toHaveFocus();
  await userEvent.keyboard('{Tab}{Enter}');
  await expect.element(page.getByText(tr('gallery.no_imports'))).toBeVisible();
  broken = false;
  await choose.upload(bundle);
  // verified_own_voice is false in the answer, so the message names the voice and adds that it is
  // unverified.
  const unverified = tr('gallery.persona_unverified_suffix');
  await expect.element(page.getByText(tr('gallery.persona_imported', { name: 'Ada', unverified }))).toBeVisible();
});

/*
 * Collects the rules by which the page writes ages, positions, lengths, sizes, titles, dates and
 * lists. Most tests feed edge values to pure functions, above all values that round up into the
 * next unit. The later ones switch the shared i18n instance to another language and set it back to
 * English when they finish, since the formatters follow the current language.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { cdp } from 'vitest/browser';
import type {} from '@vitest/browser-playwright';
import { i18n, tr } from '#page/i18n/index.ts';
import { joinFacts, joinList, joinWay } from '#page/i18n/joined.ts';
import { fmtBytes, fmtGb, formatBytes } from '#page/lib/format/bytes.ts';
import { inPercent } from '#page/lib/format/in-percent.ts';
import { initials } from '#page/lib/format/initials.ts';
import { dateFormat } from '#page/lib/format/formatters.ts';
import { localStamp } from '#page/lib/format/local-stamp.ts';
import { isolate } from '#page/lib/format/isolate.ts';
import { withoutMarks } from '#shared/utils/held-together.ts';
import { matcher } from '#page/lib/format/matcher.ts';
import { formatRelative } from '#page/lib/format/relative-time.ts';
import {
  formatDuration,
  formatEta,
  formatLength,
  formatTimestamp,
  splitRoundedMinutes,
} from '#page/lib/format/seconds.ts';
import { clipTitle, displayTitle } from '#page/lib/format/titles.ts';
import { formatInstallEta } from '#page/lib/format/wait.ts';
import { formatSetupBytes } from '#shared/utils/setup-bytes.ts';

test('ages, whatever form the time stamp has', () => {
  const now = Date.parse('2026-03-10T12:00:00Z');
  const age = (stamp: number | string) => formatRelative(stamp, 'en', now);
  // All three mean the same moment, 90 s before `now`; the one without a zone has to be read as
  // UTC.
  const texts = ['2026-03-10T11:58:30', '2026-03-10T13:58:30+02:00', '2026-03-10 13:58:30+0200'];
  // Numbers may be seconds or milliseconds, and seconds may also arrive as a string.
  for (const stamp of [now / 1000 - 90, now - 90_000, `${now / 1000 - 90}`, ...texts, 'Tue, 10 Mar 2026 11:58:30 GMT'])
    expect(age(stamp), String(stamp)).toBe('1 minute ago');
  // A minute and a half rounds to 2 ahead but to 1 in the past: halves go towards the later time.
  expect(age(now + 90_000)).toBe('in 2 minutes');
  // Rounding up to a whole unit takes the next one.
  expect(age(now - 59.8 * 60_000)).toBe('1 hour ago');
  expect(age(now - 24 * 3_600_000)).toBe('yesterday');
  expect(age(now - 400 * 86_400_000)).toBe('last year');
  expect([age(''), age('soon'), age(NaN)]).toEqual(['', '', '']);
});

test('files are named after the day and time of the place', async () => {
  const zone = (timezoneId: string) => cdp().send('Emulation.setTimezoneOverride', { timezoneId });
  // Only the date is faked, so that the asynchronous calls to the browser still complete.
  vi.useFakeTimers({ now: Date.parse('2026-12-31T23:05:00Z'), toFake: ['Date'] });
  onTestFinished(async () => {
    vi.useRealTimers();
    // An empty zone lifts the override, which would otherwise stay on the page.
    await zone('');
  });
  await zone('Asia/Tokyo');
  // 23:05 UTC is 08:05 in Tokyo, already the next day and year.
  expect(localStamp()).toBe('2027-01-01-08-05-00');
});

test('a search finds a name without its accents, and an empty one finds all', () => {
  // The query's trailing blank, its case and its missing accent are all forgiven, and a null among
  // the searched fields does no harm.
  expect(['jose ', 'JOSÉ', 'maria', '', ' '].map((query) => matcher(query)(null, 'José'))).toEqual([
    true,
    true,
    false,
    true,
    true,
  ]);
});

test('positions carry into the next part when they round up', () => {
  // 59.96 rounds to 60.0, so the minute must be split off after rounding; otherwise "0:60.0" would
  // appear.
  expect(formatTimestamp(59.96)).toBe('1:00.0');
  expect(formatTimestamp(3725, { hours: true })).toBe('1:02:05.0');
  // Without the hours option minutes run past 59: 62 × 60 + 5 = 3725.
  expect(formatTimestamp(3725.4, { decimals: 0 })).toBe('62:05');
  expect(formatTimestamp(-1)).toBe('0:00.0');
  expect([59.6, 750, NaN].map(formatEta)).toEqual(['1:00', '12:30', '0:00']);
  // Unlike the estimates above, durations are cut, not rounded: 65.9 stays at 1:05.
  expect([undefined, -3, 65.9, 3725].map(formatDuration)).toEqual(['0:00', '0:00', '1:05', '1:02:05']);
  expect(splitRoundedMinutes(119.6)).toEqual({ minutes: 2, seconds: 0 });
});

test('lengths are told in their two largest units, and carry over', () => {
  // Tenths show only below a minute: 1042.3 s is 17 m 22 s.
  const inTenths = [null, 22.44, 59.96, 1042.3].map((seconds) => formatLength(seconds));
  expect(inTenths).toEqual(['—', '22.4 s', '1 m 0 s', '17 m 22 s']);
  // 100,000 s is 27 h 46 m 40 s; the third unit is dropped without rounding.
  const whole = [-4, 59.4, 59.5, 3599, 3600, 100_000].map((seconds) => formatLength(seconds, { decimals: 0 }));
  expect(whole).toEqual(['0 s', '59 s', '1 m 0 s', '59 m 59 s', '1 h 0 m', '27 h 46 m']);
  expect([12.34, 59.96, 3725].map((seconds) => formatLength(seconds, { tight: true }))).toEqual([
    '12.3s',
    '1m 0s',
    '1h 2m',
  ]);
});

test('sizes take the unit in which they read right', () => {
  // The last two are one byte short of the next unit. Rounded within their own unit they would
  // read 1024, so they move up.
  const texts = [undefined, 0, 1536, 1_048_575, 1_073_741_823].map(fmtBytes);
  expect(texts).toEqual(['—', '0 B', '2 KB', '1.0 MB', '1.00 GB']);
  expect([fmtGb(0.025), fmtGb(2.4), fmtGb(-1)]).toEqual(['25.6 MB', '2.40 GB', '—']);
  const running = [-3, 1000, 1536, 25.4 * 1024 ** 2, 5 * 1024 ** 3, 12.3 * 1024 ** 3];
  // The two formatters differ at the ends: this one shows bytes and keeps a decimal for 12.3 GB,
  // while the setup one starts at KB and rounds to 12 GB.
  expect(running.map(formatBytes)).toEqual(['0 B', '1000 B', '2 KB', '25 MB', '5.0 GB', '12.3 GB']);
  expect(running.map((bytes) => formatSetupBytes(bytes))).toEqual(['0 KB', '1 KB', '2 KB', '25 MB', '5.0 GB', '12 GB']);
});

test('the time left rounds up into the next unit', () => {
  // Always upwards: 12.1 s becomes 13, and 59.2 s becomes 60, hence a minute. Nothing left gives
  // an empty text.
  expect([12.1, 59.2, 3599, 5400, 0].map((seconds) => formatInstallEta(seconds, 'en'))).toEqual([
    '13 sec',
    '1 min',
    '1 hr',
    '1.5 hr',
    '',
  ]);
});

test('titles are short, whole words without control tags', () => {
  // Only leading tags are removed, and a title made of nothing but a tag keeps it.
  expect(displayTitle(' [laughter] [sigh] Hello [laughter]')).toBe('Hello [laughter]');
  expect(displayTitle('[laughter]')).toBe('[laughter]');
  expect(clipTitle('a'.repeat(56))).toBe('a'.repeat(56));
  expect(clipTitle('a'.repeat(70))).toBe(`${'a'.repeat(56)}…`);
  // The cut at 24 characters falls at "who", so the title goes back to the last whole word and
  // sheds its comma.
  expect(clipTitle('Once there was\na king, who lived', 24)).toBe('Once there was a king…');
  // An emoji takes two code units. Five units would split the third, so only two are kept.
  expect(clipTitle('🙂'.repeat(20), 5)).toBe('🙂🙂…');
  // At most two letters are taken. The Thai name skips its leading vowel sign, and the Arabic
  // words skip their article.
  expect(['Ada King  Lovelace', 'élan', 'ada@example.org', 'เสียงเดโม', 'المخترع الصغير', ''].map(initials)).toEqual([
    'AK',
    'É',
    'A',
    'ส',
    'مص',
    '',
  ]);
});

test('dates follow the country of whoever reads them', () => {
  // The words come from the English passed in, the order of day and month from the browser's
  // German locale.
  vi.spyOn(navigator, 'language', 'get').mockReturnValue('de-DE');
  expect(dateFormat('en').format(Date.parse('2027-01-02T12:00:00Z'))).toBe('2 Jan 2027');
});

test('lists have the comma of the language', async () => {
  onTestFinished(() => void i18n.changeLanguage('en'));
  const lists: string[] = [];
  for (const language of ['de', 'ja', 'zh-TW']) {
    await i18n.changeLanguage(language);
    lists.push(joinList(['A', '', 'B']));
  }
  expect(lists).toEqual(['A, B', 'A、B', 'A、B']);
});

test('figures and units are those of the language', async () => {
  onTestFinished(() => void i18n.changeLanguage('en'));
  await i18n.changeLanguage('tr');
  // Turkish separates number and unit even in the tight form.
  const texts = [fmtGb(2.4), formatLength(22.44), formatLength(8.1, { tight: true }), formatLength(1042)];
  // Not every release of the browser ends these units in a full stop.
  expect(texts.map((text) => text.replaceAll('.', ''))).toEqual(['2,40 GB', '22,4 sn', '8,1 sn', '17 dk 22 sn']);
  expect([inPercent(14.4), inPercent(100)]).toEqual(['%14', '%100']);
  expect(tr('clone.characters', { count: 19_000 })).toBe('Characters: 19.000');
  await i18n.changeLanguage('fr');
  expect(fmtGb(2.4)).toBe('2,40 Go');
  await i18n.changeLanguage('uk');
  expect(fmtGb(2.4)).toBe('2,40 ГБ');
});

test('from right to left each part keeps its own order, and nothing of that leaves the page', async () => {
  onTestFinished(() => void i18n.changeLanguage('en'));
  await i18n.changeLanguage('ar');
  // The Unicode marks for first strong isolate and its end, which keep a part's direction from
  // affecting its surroundings.
  const held = (text: string) => `\u2068${text}\u2069`;
  expect(fmtBytes(6 * 1024 ** 2)).toBe(held('6.0 ميغابايت'));
  expect(joinFacts(['Ida', false, fmtBytes(0)])).toBe(`${held('Ida')} · ${held('0 بايت')}`);
  // The arrow turns round to follow the reading direction.
  expect(joinWay(['1.0', '1.1'])).toBe(`${held('1.0')} ← ${held('1.1')}`);
  // A row of parts begins with one that may be foreign, and still runs with the page.
  expect(isolate(joinList(['Ida', 'Ben']))).toBe(`${held('Ida')}، ${held('Ben')}`);
  expect(tr('projects.select_item', { name: '/home/ida' })).toContain(held('/home/ida'));
  // Text that leaves the page must be free of the invisible marks, as they would end up in names
  // and files.
  expect(withoutMarks(joinFacts(['Ida', '0:57']))).toBe('Ida · 0:57');
});

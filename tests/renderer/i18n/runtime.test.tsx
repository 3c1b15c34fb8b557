/*
 * Switches the page between English and a small made-up Arabic, and checks what follows: the
 * texts, the attributes of the root element and the stored choice. The Arabic loader sits in
 * localeModules, where each test can count its calls, delay it, make it fail or take it away.
 * Tests share the i18n instance, the storage and the root element, so the hooks put English and a
 * fresh loader back around each one. Further tests cover language tags, the list of languages,
 * interpolation, the types of the keys and texts that are added later.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import {
  APP_LANGUAGES,
  i18n,
  LOCALE_KEY,
  normalizeLocale,
  setAppLanguage,
  tr,
  translatedLanguageItems,
  useTranslation,
} from '#page/i18n/index.ts';
import type { PlainKey } from '#page/i18n/index.ts';
import { localeModules } from '#page/i18n/runtime.ts';
import { notifyStorageKey } from '#page/lib/storage/on-storage-key.ts';

const root = document.documentElement;
/**
 * Deliberately incomplete: common.close is absent so that it must come from English, and the
 * plural has three of the forms that Arabic knows.
 */
const arabic = {
  common: { cancel: 'إلغاء' },
  tts: { droppedChunks_one: 'واحد', droppedChunks_few: 'قليل {{count}}', droppedChunks_other: 'غير ذلك {{count}}' },
};

beforeEach(() => {
  // A new mock for each test starts its count at zero and also brings back the entry that another
  // test replaced or deleted.
  localeModules['./locales/ar.json'] = vi.fn(async () => ({ default: arabic }));
});

afterEach(async () => {
  await setAppLanguage('en');
  // Without this the Arabic texts would stay in i18n, and a later test could pass or fail without
  // its own loader being asked. English has to be active again first.
  i18n.removeResourceBundle('ar', 'translation');
});

function Sample() {
  const { t } = useTranslation();
  return (
    <p>
      {t('common.cancel')} / {t('common.close')}
    </p>
  );
}

test('a second language loads on demand, turns the page round and falls back to English key by key', async () => {
  const screen = await render(<Sample />);
  await expect.element(screen.getByText('Cancel / Close')).toBeVisible();
  expect(localeModules['./locales/ar.json']).not.toHaveBeenCalled();

  expect(await setAppLanguage('ar')).toBe(true);
  await expect.element(screen.getByText('إلغاء / Close')).toBeVisible();
  expect([root.lang, root.dir, localStorage.getItem(LOCALE_KEY)]).toEqual(['ar', 'rtl', 'ar']);
  // Arabic takes 3 as "few", but 100 as "other", since its last two digits are 00. Picking the
  // form by English rules would give "other" for both.
  expect(tr('tts.droppedChunks', { count: 3 })).toBe('قليل 3');
  expect(tr('tts.droppedChunks', { count: 100 })).toBe('غير ذلك 100');

  // Going away and coming back must use the texts already held, hence one call of the loader in
  // total.
  await setAppLanguage('en');
  await setAppLanguage('ar');
  expect(localeModules['./locales/ar.json']).toHaveBeenCalledOnce();
  await setAppLanguage('en');
  expect([root.lang, root.dir]).toEqual(['en', 'ltr']);
});

test('the newest choice wins, whichever language arrives first', async () => {
  // Arabic stays pending until English is in place, so the older choice is the one that finishes
  // last.
  const slow = Promise.withResolvers<{ default: typeof arabic }>();
  localeModules['./locales/ar.json'] = () => slow.promise;
  const first = setAppLanguage('ar');
  const second = setAppLanguage('en');
  expect(await second).toBe(true);
  slow.resolve({ default: arabic });
  // The result has three values: true for a language now in use, false for one that failed to
  // load, undefined for a choice overtaken by a newer one.
  expect(await first).toBeUndefined();
  expect([i18n.language, localStorage.getItem(LOCALE_KEY)]).toEqual(['en', 'en']);
});

test('a language that cannot be loaded changes nothing, and the next try loads again', async () => {
  localeModules['./locales/ar.json'] = vi
    .fn()
    .mockRejectedValueOnce(new Error('offline'))
    .mockResolvedValueOnce({ default: arabic });
  // The failure must not be remembered: the second call reaches the loader again and gets the
  // texts.
  expect(await setAppLanguage('ar')).toBe(false);
  expect([i18n.language, localStorage.getItem(LOCALE_KEY)]).toEqual(['en', 'en']);
  expect(await setAppLanguage('ar')).toBe(true);
});

test('a choice made elsewhere is followed', async () => {
  localStorage.setItem(LOCALE_KEY, 'ar');
  // A write to localStorage fires no storage event in the window that made it, so this has to be
  // told by hand. The event further down stands for a write by another window.
  notifyStorageKey(LOCALE_KEY);
  await expect.poll(() => root.dir).toBe('rtl');
  localStorage.setItem(LOCALE_KEY, 'en');
  window.dispatchEvent(new StorageEvent('storage', { key: LOCALE_KEY }));
  await expect.poll(() => root.dir).toBe('ltr');
});

// For Chinese the script counts before the region: zh-Hans-HK gives zh-CN although zh-HK alone
// gives zh-TW. Case and underscores don't matter, and unknown, malformed or empty tags give
// undefined.
test.each([
  ['pt-BR', 'pt'],
  ['en_GB', 'en'],
  ['zh', 'zh-CN'],
  ['zh-Hans-HK', 'zh-CN'],
  ['zh-HK', 'zh-TW'],
  ['zh-Hant-CN', 'zh-TW'],
  ['ZH-tw', 'zh-TW'],
  ['eo', undefined],
  ['not a tag', undefined],
  ['', undefined],
])('the tag "%s" stands for %s', (tag, locale) => {
  expect(normalizeLocale(tag)).toBe(locale);
});

test('each language is offered under its own name', () => {
  expect(APP_LANGUAGES).toHaveLength(22);
  expect(APP_LANGUAGES.find(({ code }) => code === 'ja')?.label).toBe('日本語');
  // Only those that have texts can be chosen.
  expect(translatedLanguageItems().map(({ value }) => value)).toEqual(expect.arrayContaining(['en', 'ar']));
  // The list is worked out anew on each call, so removing the loader takes the language out at
  // once.
  delete localeModules['./locales/ar.json'];
  expect(translatedLanguageItems().map(({ value }) => value)).not.toContain('ar');
});

test('values go in as typed, and names from outside show their own text when there is none', () => {
  // The value holds markup, a placeholder and a nesting call, each of which i18next could escape
  // or expand. It has to come out unchanged.
  expect(tr('app.version', { version: '<1> & {{version}} $t(app.name)' })).toContain('<1> & {{version}} $t(app.name)');
  // The cast widens the type to string, as for a name known at run time only. The colon and the
  // dot are i18next's default separators and must not cut the fallback text short.
  const kind = 'new:kind.x' as string;
  expect(tr(`settings.storage_cat_${kind}`, { defaultValue: 'new:kind.x' })).toBe('new:kind.x');
});

test('the type check knows keys and values', () => {
  const stage = 'ready' as 'ready' | 'starting';
  const table: PlainKey[] = ['common.cancel', 'failureCause.vram.title'];
  const calls = () => {
    tr(`backend.${stage}`);
    for (const key of table) tr(key);
    // @ts-expect-error no such text
    tr('common.cancl');
    // @ts-expect-error nor is it a name from outside
    tr('clone.synthesizze', { defaultValue: 'Synthesize' });
    // @ts-expect-error a value is missing
    tr('app.version');
    // @ts-expect-error a value has another name
    tr('app.version', { v: 1 });
    // @ts-expect-error a family is asked for by its base, with a count
    tr('tts.droppedChunks');
    // @ts-expect-error one member of the closed set has no text
    tr(`backend.${stage as 'ready' | 'gone'}`);
    // @ts-expect-error this text takes a value
    table.push('app.version');
  };
  expect(calls).toBeTypeOf('function');
});

test('texts that no screen asks for join the others, and nothing is drawn again', async () => {
  let drawings = 0;
  const Counted = () => {
    const { t } = useTranslation();
    drawings++;
    return <p>{t('nav.stories')}</p>;
  };
  const screen = await render(<Counted />);
  const before = drawings;
  // Makes sure that the text is really absent beforehand, or the import would prove nothing.
  expect(i18n.exists('enterprise.title')).toBe(false);
  await import('#page/i18n/add-spare.ts');
  expect([i18n.exists('enterprise.title'), i18n.exists('nav.primary'), drawings]).toEqual([true, true, before]);
  await expect.element(screen.getByText('Stories')).toBeVisible();
});

/*
 * Walks through a first session once per language: the setup steps, describing a voice, generating
 * a take and saving it as a sound file. Headings, fields and the download button are found by the
 * text that the catalogue holds for them, so a text that is missing on the page stops the walk
 * there. The walks run side by side, each in a studio that it opens and quits itself.
 */
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { flatten } from '../../scripts/translations/catalogue-texts.ts';
import { languages } from './looked-at.ts';
import { built, isWanted, pictures, studioCount } from './order.ts';
import { openStudio } from './studio.ts';
import { rest } from './turns.ts';

/** Somebody who knows only this language, from the first start to a greeting for their telephone. */
async function spendFirstDay({ code, texts }: (typeof languages)[number]) {
  const say = flatten(texts);
  const { app, page } = await openStudio(built, code, true);
  let step = 0;
  const picture = async () => {
    await rest(page);
    await page.screenshot({ path: join(pictures, `first-day-${code}-${++step}.png`) });
  };

  for (const title of ['setup.system_check', 'models.pack_title', 'settings.privacy', 'setup.enter_studio']) {
    await page.getByRole('heading', { level: 1, name: say.get(title)! }).waitFor();
    await picture();
    await page.locator('[data-slot=setup-wizard]').getByRole('button').last().click();
  }
  const description = page.getByRole('textbox', { name: say.get('clone.describe_label')! });
  await description.waitFor();
  await picture();
  // The studio understands its own examples.
  await description.fill(say.get('clone.describe_placeholder')!);
  await page
    .getByRole('textbox', { name: say.get('clone.script')! })
    .fill(say.get('twilioIntegration.greetingPlaceholder')!);
  await picture();
  // The keys go to whatever has the focus, which is the script field that was filled last.
  await page.keyboard.press('Control+Enter');
  const take = page.getByRole('region', { name: say.get('clone.output_title')! });
  await take.waitFor();
  await picture();

  const file = join(app.folders.home, `${code}.wav`);
  await app.answerDialogs(file);
  await take.getByRole('button', { name: say.get('clone.download')! }).click();
  await page.getByText(file).waitFor();
  await picture();
  // A WAV file begins with these four letters, so an empty or wrongly written file fails here.
  expect((await readFile(file)).subarray(0, 4).toString()).toBe('RIFF');
  await app.quit();
}

test.runIf(isWanted('first day'))('the first day', async () => {
  // A copy, because the walks empty it while `languages` belongs to the whole module graph.
  const due = [...languages];
  const turns = Array.from({ length: Math.min(4, studioCount) }, async () => {
    // Taking the next one happens without waiting in between, so no two walks get the same
    // language.
    for (let language = due.shift(); language; language = due.shift()) await spendFirstDay(language);
  });
  await Promise.all(turns);
});

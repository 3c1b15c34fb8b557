import { stat } from 'node:fs/promises';
import { join } from 'node:path';
import { expect } from 'vitest';
import { startApp } from '#tests/support/app.ts';
import { startByteSource } from '#tests/support/byte-source.ts';
import { figure } from '#tests/support/figure.ts';

figure("the host's highest memory while it saves a file of 1 GB, in parts of 200 MB", { atMost: 1 }, async () => {
  const app = await startApp({ env: { ONDRELLE_SKIP_BACKEND: '1' } });
  await startByteSource(app.port);
  const page = await app.page();
  const path = join(app.folders.root, 'audiobook.wav');
  await app.answerDialogs(path);
  await page.evaluate(() =>
    window.ondrelle.files.saveAudio({ url: '/api/book?megabytes=1024', suggestedName: 'audiobook.wav' }),
  );
  expect((await stat(path)).size).toBe(2 ** 30);
  const highest = app.highestMemory();
  console.log(`${highest.toFixed(0)} MB`);
  return highest / 200;
});

import { afterEach } from 'vitest';
import '#page/styles.css';
import { takeFaults, watchFaults } from './faults.ts';

localStorage.clear();
sessionStorage.clear();
// Tests begin in the studio, not before it.
localStorage.setItem('ondrelle.setup.complete.v1', '1');
for (const db of await indexedDB.databases()) if (db.name) indexedDB.deleteDatabase(db.name);

// Whatever is measured would move when the letters get their real widths.
await document.fonts.load('1em "Inter Variable"');

watchFaults();
afterEach(() => {
  const left = takeFaults();
  if (left.length > 0) throw new Error(`The page reported:\n${left.join('\n')}`);
});

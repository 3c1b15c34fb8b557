// Runs before anything is installed: only `node:` imports.
import { linkSync, mkdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';

const MARK = 'dist/.in-turn';
const ASK_AGAIN_MS = 200;
/** No installation takes longer; by then another process may have got the number of one that broke down. */
const LONGEST_MS = 600_000;

const wait = (ms) => void Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, ms);

function takeMark() {
  const own = `${MARK}.${process.pid}`;
  writeFileSync(own, String(process.pid));
  try {
    linkSync(own, MARK);
    return true;
  } catch (error) {
    if (error.code !== 'EEXIST') throw error;
    return false;
  } finally {
    rmSync(own);
  }
}

/** Whoever holds the mark has ended without giving it back. */
function isLeftOver() {
  try {
    const holder = Number(readFileSync(MARK, 'utf8'));
    return !holder || Date.now() - statSync(MARK).mtimeMs > LONGEST_MS || !process.kill(holder, 0);
  } catch (error) {
    return error.code === 'ESRCH';
  }
}

/** Of several starts at once one installs and builds; the others wait, and find it done. */
export function inTurn(work) {
  mkdirSync('dist', { recursive: true });
  for (let said = false; !takeMark();) {
    if (isLeftOver()) rmSync(MARK, { force: true });
    else {
      if (!said) console.log('Waiting for another start that installs or builds …');
      said = true;
      wait(ASK_AGAIN_MS);
    }
  }
  try {
    return work();
  } finally {
    rmSync(MARK, { force: true });
  }
}

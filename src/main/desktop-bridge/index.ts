import { cleanUp } from './cleanup.ts';
import { openDesktop } from './desktop.ts';
import { serve } from './serve.ts';

/**
 * The application's helper outside its own process. With the application's process id alone it serves that: keys, texts
 * for other programs, watched folders. `--keep-clipboard` goes on offering what that has left on the clipboard, and
 * `--cleanup OWNER PLAN` removes the application's data once it has ended.
 */
const [task = '', owner, plan] = process.argv.slice(2);
if (task === '--cleanup' && owner && plan) await cleanUp(Number(owner), plan);
else if (task === '--keep-clipboard') {
  const { keepClipboard } = await import('./x11/clipboard.ts');
  await keepClipboard(process.stdin);
  process.exit(0);
} else if (/^\d+$/.test(task)) {
  await serve(process.stdin, process.stdout, openDesktop);
  process.exit(0);
} else throw new Error('Usage: <process id> | --cleanup <process id> <plan file>');

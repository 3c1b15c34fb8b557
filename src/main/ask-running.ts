import { readBuild } from './life/build-facts.ts';
import { openShell } from './life/start.ts';

// Hands this command line to the running application. Ends with 0 when there is one.
const args = process.argv.slice(2);
const shell = openShell(readBuild(import.meta.url), args);
const alone = process.env['ONDRELLE_ALLOW_MULTIPLE_INSTANCES'] === '1' || (await shell.app.acquireInstance(args));
shell.app.exit(alone ? 1 : 0);

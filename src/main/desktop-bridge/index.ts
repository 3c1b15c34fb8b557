import { cleanUp } from './cleanup.ts';

/** The application's helper outside its own process: `--cleanup OWNER PLAN` removes its data once it has ended. */
const [task, owner, plan] = process.argv.slice(2);
if (task !== '--cleanup' || !owner || !plan) throw new Error('Usage: --cleanup <process id> <plan file>');
await cleanUp(Number(owner), plan);

/** Installs a runtime in a process of its own, which a test can kill: `install-alone.mjs OUTSIDE-AS-JSON PROJECT`. */
import { runnerImport } from 'vite';

const [outside, project] = process.argv.slice(2);
const { module } = await runnerImport('tests/support/first-start/installing.ts', { configFile: false });
console.log('begins');
await module.install(JSON.parse(outside), project);
console.log('done');

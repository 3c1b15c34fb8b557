import { spawn } from 'node:child_process';
import { fileURLToPath } from 'node:url';
import { installPackages } from './install.mjs';
import { requirePackages } from './needs.mjs';

process.chdir(fileURLToPath(new URL('../', import.meta.url)));
await requirePackages({ tests: true });
installPackages();

const args = ['run', '--config', 'vitest.bench.config.ts', ...process.argv.slice(2)];
const benches = spawn(process.execPath, ['node_modules/vitest/vitest.mjs', ...args], { stdio: 'inherit' });
benches.on('exit', (code) => process.exit(code ?? 1));

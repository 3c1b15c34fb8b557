import { existsSync } from 'node:fs';
import { join } from 'node:path';

/** Whether the folder holds the sources of a backend that a Python can run. */
export const hasPythonBackend = (folder: string): boolean => existsSync(join(folder, 'backend/main.py'));

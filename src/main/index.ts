import { startApplication } from './life/start.ts';

void startApplication(import.meta.url, {});

import { startApplication } from './life/start.ts';

// The browser takes the longest to come up, so it is started before the services are even read.
void startApplication(import.meta.url, async () => (await import('./services.ts')).services);

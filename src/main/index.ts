/*
 * Starts the application, handing it a loader that imports services only when called.
 */
import { startApplication } from './life/start.ts';

void startApplication(import.meta.url, async () => (await import('./services.ts')).services);

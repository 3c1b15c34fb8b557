/** The page's own means to keep state, as one script that an end-to-end test runs in the application's window. */
export { useAppStore } from '#page/reserve/store/app-store.ts';
export { queueJsonWrite, startPersistence } from '#page/lib/storage/page-storage.ts';
export { localStore, playBackLocalStore } from '#page/lib/storage/local-store.ts';

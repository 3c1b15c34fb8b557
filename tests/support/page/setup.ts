import '#page/styles.css';

localStorage.clear();
sessionStorage.clear();
for (const db of await indexedDB.databases()) if (db.name) indexedDB.deleteDatabase(db.name);

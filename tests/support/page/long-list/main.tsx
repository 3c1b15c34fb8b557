/*
 * Shows a single select with 10,000 options and one near the top chosen; choosing another changes
 * nothing.
 */
import { createRoot } from 'react-dom/client';
import '#page/styles.css';
import { SearchableSelect } from '#page/components/ui/searchable-select.tsx';

const options = Array.from({ length: 10_000 }, (_, at) => ({ value: `voice-${at}`, label: `Voice number ${at}` }));

createRoot(document.getElementById('root')!).render(
  <SearchableSelect ariaLabel="Voice" value="voice-7" onChange={() => undefined} options={options} />,
);

import { figure } from '#tests/support/figure.ts';
import { searchCost } from '#tests/support/search-cost.ts';

figure('a key press in the search of 2,000 projects, against 100', { atMost: 2 }, () =>
  searchCost({ page: 'project-list', few: 100, many: 2000, letters: '27' }),
);

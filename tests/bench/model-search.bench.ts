import { figure } from '#tests/support/figure.ts';
import { searchCost } from '#tests/support/search-cost.ts';

figure('a key press in the search of 300 models, against 30', { atMost: 2 }, () =>
  searchCost({ page: 'model-list', few: 30, many: 300, letters: '27' }),
);

/** A part of a long list of the backend. */
export interface ListPage<Item> {
  items: Item[];
  offset: number;
  total: number;
}

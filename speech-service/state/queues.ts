/** Work on the same thing happens one after the other, work on others meanwhile. */
export class Queues {
  readonly #last = new Map<string, Promise<void>>();

  isBusy = (id: string) => this.#last.has(id);

  add<T>(id: string, work: () => Promise<T>): Promise<T> {
    const done = (this.#last.get(id) ?? Promise.resolve()).then(work);
    const end = () => {
      if (this.#last.get(id) === ended) this.#last.delete(id);
    };
    const ended = done.then(end, end);
    this.#last.set(id, ended);
    return done;
  }
}

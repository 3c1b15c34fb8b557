import { pauseQuietly, type Player, type PlayerRef } from '#page/components/media/studio-media-player.tsx';

export type Side = 'original' | 'dubbed';

const otherOf = (side: Side): Side => (side === 'original' ? 'dubbed' : 'original');
/** A player comes to rest on a picture, which may begin a little earlier. */
const SAME_S = 0.1;

/** Two players of one scene. While they are in step, whatever moves one of them moves the other. */
export class PairedPlayers {
  readonly players: Record<Side, PlayerRef> = { original: { current: null }, dubbed: { current: null } };
  #inStep = true;
  /** The one that was started last. */
  #active: Side | null = null;
  /** Where the dubbed film goes on, once it can. */
  #pending: number | null = null;
  /** Where each was moved to by the other: it tells of that later, and must not move the other back. */
  readonly #led: Record<Side, number | null> = { original: null, dubbed: null };

  #player = (side: Side): Player | null => this.players[side].current;

  #move(side: Side, time: number) {
    const player = this.#player(side);
    if (!player || Math.abs(player.currentTime - time) < SAME_S) return;
    this.#led[side] = time;
    player.currentTime = time;
  }

  /** A player that was just moved doesn't know its new place yet: whoever does says so. */
  #lead(side: Side, time = this.#player(side)?.currentTime) {
    if (this.#inStep && this.#pending === null && time !== undefined) this.#move(otherOf(side), time);
  }

  keepInStep(inStep: boolean) {
    this.#inStep = inStep;
  }

  started(side: Side) {
    const before = this.#active;
    this.#active = side;
    pauseQuietly(this.#player(otherOf(side)));
    const place = this.#pending ?? this.#player(otherOf(side))?.currentTime;
    if (this.#inStep && before === otherOf(side) && place !== undefined) this.#move(side, place);
    else this.#lead(side);
  }

  paused(side: Side) {
    if (side === this.#active) this.#lead(side);
  }

  sought(side: Side, time: number) {
    const led = this.#led[side];
    this.#led[side] = null;
    if (led === null || Math.abs(led - time) >= SAME_S) this.#lead(side, time);
  }

  /** Another film comes in the place of the dubbed one, and goes on where this one stands. */
  exchange() {
    const leading = this.#inStep && this.#active ? this.#active : 'dubbed';
    this.#pending ??= this.#player(leading)?.currentTime ?? 0;
    pauseQuietly(this.#player('original'));
    pauseQuietly(this.#player('dubbed'));
  }

  ready(side: Side) {
    if (side !== 'dubbed' || this.#pending === null) return;
    const time = this.#pending;
    this.#pending = null;
    this.#move('dubbed', time);
    if (this.#active === 'dubbed') this.#lead('dubbed', time);
  }
}

import { Store, type Observable } from '../base/store';
import { sayGoodbye, type Room, type RoomPages } from '../ui/room';

/** The rooms as they stand open for one session. */
export interface OpenHouse {
  readonly userId: string | null;
  /** Aborts when the session ends. */
  readonly session: AbortSignal;
  readonly rooms: readonly Room[];
  readonly pages: RoomPages;
}

/** Opens the rooms for the user who is signed in, and drops them with the session. */
export class SessionRooms {
  readonly #openRooms: (userId: string | null, session: AbortSignal) => readonly Room[];
  readonly #house: Store<OpenHouse>;
  /** Ends the rooms without a user as soon as those of a user open, because their session may go on. */
  #nobodys = new AbortController();

  constructor(openRooms: (userId: string | null, session: AbortSignal) => readonly Room[], session: AbortSignal) {
    this.#openRooms = openRooms;
    this.#house = new Store(this.#build(null, session));
  }

  get house(): Observable<OpenHouse> {
    return this.#house;
  }

  /** Asked again for the same session, it changes nothing. */
  openFor(userId: string | null, session: AbortSignal): void {
    const { userId: before, session: current } = this.#house.get();
    if (userId === before && session === current) return;
    this.#nobodys.abort();
    this.#nobodys = new AbortController();
    this.#house.set(this.#build(userId, session));
  }

  /** Fails when a room could not send everything. */
  sayGoodbye(): Promise<void> {
    return sayGoodbye(this.#house.get().rooms);
  }

  #build(userId: string | null, session: AbortSignal): OpenHouse {
    const end = userId === null ? AbortSignal.any([session, this.#nobodys.signal]) : session;
    const rooms = this.#openRooms(userId, end);
    return { userId, session, rooms, pages: Object.assign({}, ...rooms.map((room) => room.pages)) as RoomPages };
  }
}

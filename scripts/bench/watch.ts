/** What can only be seen from inside the page that is measured. Times are milliseconds since its navigation began. */
interface Watch {
  /** When the finger left the screen. */
  tappedAt: number;
  /** The moment in which every picture and text that `place` shows on the screen has been painted. */
  shown(place: string): Promise<number>;
  /** The moment in which something like this has been painted, whatever its pictures do. */
  drawn(place: string): Promise<number>;
  /** The moment from which a tap in the middle of the screen reaches the app, and no picture of it. */
  answering(): Promise<number>;
  /** The moment in which a recording moves on. */
  sounding(): Promise<number>;
  /** Scrolls what holds this place until it stands at the top; gives the moment before. */
  turnTo(place: string): number;
  /** Counts frames until it is called again: the poor ones, of all that there was time for. */
  frames(places: string): { readonly poor: number; readonly all: number };
}

declare global {
  interface Window {
    readonly watch: Watch;
  }
}

/** Goes into the page as text, before anything else there: it can use nothing from outside. */
export function installWatch(): void {
  const nextFrame = () => new Promise<number>((resolve) => requestAnimationFrame(resolve));
  const endOfFrame = async () => {
    await nextFrame();
    const { port1, port2 } = new MessageChannel();
    await new Promise((resolve) => {
      port1.onmessage = resolve;
      port2.postMessage(null);
    });
    return performance.now();
  };
  /** Looks frame by frame until there is an answer. */
  const until = async <T>(what: string, look: () => T | undefined): Promise<T> => {
    const end = performance.now() + 60_000;
    while (performance.now() < end) {
      const found = look();
      if (found !== undefined) return found;
      await nextFrame();
    }
    throw new Error(`${what} never came`);
  };
  const onScreen = (element: Element) => {
    const { top, bottom, width } = element.getBoundingClientRect();
    return width > 0 && bottom > 0 && top < innerHeight;
  };
  const within = <T extends Element>(place: string, kind: string) =>
    [...document.querySelectorAll(place)].flatMap((found) => [...found.querySelectorAll<Element>(kind)] as T[]).filter(onScreen);

  const players: HTMLAudioElement[] = [];
  window.Audio = new Proxy(window.Audio, {
    construct(make, given) {
      const player = Reflect.construct(make, given) as HTMLAudioElement;
      players.push(player);
      return player;
    },
  });

  const frameLength = 1000 / 60;
  let counted: { readonly from: number; last: number; poor: number } | null = null;
  const count = (places: string) => (at: number) => {
    if (!counted) return;
    const lost = Math.round((at - counted.last) / frameLength) - 1;
    const blank = [...document.querySelectorAll(places)].some(
      (place) => onScreen(place) && !place.querySelector('img')?.complete,
    );
    counted.poor += Math.max(0, lost) + (blank ? 1 : 0);
    counted.last = at;
    requestAnimationFrame(count(places));
  };

  const watch: Watch = {
    tappedAt: 0,
    async shown(place) {
      const pictures = await until(place, () => {
        const found = within<HTMLImageElement>(place, 'img');
        const there = found.length > 0 && found.every((picture) => picture.complete && picture.naturalWidth > 0);
        return there && within(place, '[lang=en]').length > 0 ? found : undefined;
      });
      await Promise.all(pictures.map((picture) => picture.decode().catch(() => undefined)));
      return endOfFrame();
    },
    async drawn(place) {
      await until(place, () => document.querySelector(place)?.checkVisibility() || undefined);
      return endOfFrame();
    },
    answering: () =>
      until('The app', () => {
        const hit = document.elementFromPoint(innerWidth / 2, innerHeight / 2);
        return hit?.closest('#app') ? performance.now() : undefined;
      }),
    sounding() {
      const before = new Map<HTMLMediaElement, number>();
      const movesOn = (player: HTMLMediaElement) => {
        const last = before.get(player);
        if (player.paused || player.seeking || !player.src.startsWith('http')) before.delete(player);
        else if (last === undefined) before.set(player, player.currentTime);
        else return player.currentTime > last;
        return false;
      };
      return until('The sound', () => (players.some(movesOn) ? performance.now() : undefined));
    },
    turnTo(place) {
      const before = performance.now();
      document.querySelector(place)?.scrollIntoView({ block: 'start', behavior: 'instant' });
      return before;
    },
    frames(places) {
      const { poor, from, last } = counted ?? { poor: 0, from: 0, last: 0 };
      const now = performance.now();
      counted = counted ? null : { from: now, last: now, poor: 0 };
      if (counted) requestAnimationFrame(count(places));
      return { poor, all: Math.round((last - from) / frameLength) };
    },
  };
  Object.assign(window, { watch });
  addEventListener('click', (event) => (watch.tappedAt = event.timeStamp), { capture: true });
}

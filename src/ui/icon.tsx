import type { SVGProps } from 'react';
import styles from './icon.module.css';

/** Drawn on a field of 24 with a round pen of 2. */
const lines = {
  back: 'M19 12H5M11 6l-6 6 6 6',
  next: 'M5 12h14M13 6l6 6-6 6',
  close: 'M6 6l12 12M18 6L6 18',
  check: 'M5 12.5l4.5 4.5L19 7.5',
  plus: 'M12 5v14M5 12h14',
  more: 'M5.5 11.5a.5.5 0 1 0 0 1 .5.5 0 0 0 0-1zM12 11.5a.5.5 0 1 0 0 1 .5.5 0 0 0 0-1zM18.5 11.5a.5.5 0 1 0 0 1 .5.5 0 0 0 0-1z',
  'chevron-right': 'M9.5 6l6 6-6 6',
  'chevron-left': 'M14.5 6l-6 6 6 6',
  'chevron-up': 'M6 14.5l6-6 6 6',
  'chevron-down': 'M6 9.5l6 6 6-6',

  bookshelf: 'M4.5 4H8v13H4.5zM8 7h4v10H8zM13.8 7.3l3.4-.9 2.6 9.7-3.4.9zM3 20.5h18',
  wordbook:
    'M7 3.5h10a2 2 0 0 1 2 2v13a2 2 0 0 1-2 2H7a2 2 0 0 1-2-2v-13a2 2 0 0 1 2-2zM3.5 8.5H6M3.5 15.5H6M12.3 8.2l1.1 2.3 2.5.3-1.8 1.8.4 2.5-2.2-1.2-2.3 1.2.5-2.5L8.7 10.8l2.5-.3z',
  dictionary: 'M10.5 3.5a7 7 0 1 0 0 14 7 7 0 0 0 0-14zM20.5 20.5l-5-5M8 13l2.5-5.5L13 13M8.9 11.3h3.2',
  statistics: 'M5 13.5h2.5v6H5zM10.8 4.5h2.5v15h-2.5zM16.5 9H19v10.5h-2.5z',
  me: 'M12 3.5a8.5 8.5 0 1 0 0 17 8.5 8.5 0 0 0 0-17zM9 10v.5M15 10v.5M8.5 14.2a4.3 4.3 0 0 0 7 0',

  search: 'M11 4a7 7 0 1 0 0 14 7 7 0 0 0 0-14zM20.5 20.5L16 16',
  sound: 'M4 9.5v5h3.5L12 18.5v-13L7.5 9.5zM15.5 9.2a4 4 0 0 1 0 5.6M18 6.5a7.8 7.8 0 0 1 0 11',
  mute: 'M4 9.5v5h3.5L12 18.5v-13L7.5 9.5zM16 9.5l5 5M21 9.5l-5 5',
  play: 'M8 5.5v13l10.5-6.5z',
  pause: 'M8.5 6v12M15.5 6v12',
  stop: 'M7 7h10v10H7z',
  replay: 'M5 12a7 7 0 1 0 2.3-5.2M4.5 4v4h4',
  headphones: 'M4 15v-2.5a8 8 0 0 1 16 0V15M4 14.5h3v5.5H5.5A1.5 1.5 0 0 1 4 18.5zM20 14.5h-3v5.5h1.5a1.5 1.5 0 0 0 1.5-1.5z',
  speak: 'M12 3.5a8.5 8.5 0 1 0 0 17 8.5 8.5 0 0 0 0-17zM9 9v.8M15 9v.8M8 13h8a4 4 0 0 1-8 0z',
  microphone: 'M12 3.5a3 3 0 0 0-3 3v5a3 3 0 0 0 6 0v-5a3 3 0 0 0-3-3zM5.5 11.5a6.5 6.5 0 0 0 13 0M12 18v3',

  book: 'M12 6.5C10 4.8 7 4.5 3.5 4.8v13c3.5-.3 6.5 0 8.5 1.7 2-1.7 5-2 8.5-1.7v-13C17 4.5 14 4.8 12 6.5zM12 6.5v13',
  star: 'M12 3.8l2.5 5.2 5.7.8-4.1 4 1 5.7-5.1-2.7-5.1 2.7 1-5.7-4.1-4 5.7-.8z',
  heart: 'M12 20C5 15.5 3.5 12 3.5 9.3A4.3 4.3 0 0 1 12 7.8a4.3 4.3 0 0 1 8.5 1.5C20.5 12 19 15.5 12 20z',
  badge: 'M12 3.5a5.8 5.8 0 1 0 0 11.6 5.8 5.8 0 0 0 0-11.6zM8.5 14l-1.5 6.5 5-2.5 5 2.5-1.5-6.5',
  gift: 'M4 8.5h16v4H4zM5.5 12.5V20h13v-7.5M12 8.5V20M12 8.5c-1-4.5-6.5-5-6.5-2 0 2 3.5 2 6.5 2zM12 8.5c1-4.5 6.5-5 6.5-2 0 2-3.5 2-6.5 2z',
  sparkle: 'M11 4.5l1.8 5 5 1.8-5 1.8-1.8 5-1.8-5-5-1.8 5-1.8zM18.5 3.5v3M17 5h3M19 17.5v3M17.5 19h3',
  bulb: 'M9 17.5h6M10 20.5h4M12 3.5a6 6 0 0 0-3.5 10.9c.5.4.5 1 .5 1.6h6c0-.6 0-1.2.5-1.6A6 6 0 0 0 12 3.5z',
  puzzle: 'M5 8h4a2.2 2.2 0 1 1 4.4 0H18v4.3a2.2 2.2 0 1 1 0 4.4V20H5z',
  finger:
    'M9.5 13.5V5.3a1.8 1.8 0 0 1 3.6 0v5.5l4.3.9a2 2 0 0 1 1.6 2.2c-.3 4-1.9 6.6-5.6 6.6-2.6 0-4-1.1-5.3-3.2l-2.3-3.6a1.6 1.6 0 0 1 2.5-1.9z',
  crossword: 'M4 9.5h16v5H4zM9.3 4h5.4v16H9.3z',
  keyboard:
    'M4 6.5h16a1 1 0 0 1 1 1v9a1 1 0 0 1-1 1H4a1 1 0 0 1-1-1v-9a1 1 0 0 1 1-1zM7 10.3h.01M10.3 10.3h.01M13.7 10.3h.01M17 10.3h.01M8.5 14h7',

  globe: 'M12 3.5a8.5 8.5 0 1 0 0 17 8.5 8.5 0 0 0 0-17zM3.5 12h17M12 3.5c-5 5-5 12 0 17M12 3.5c5 5 5 12 0 17',
  lock: 'M7 10.5h10a1.5 1.5 0 0 1 1.5 1.5v7a1.5 1.5 0 0 1-1.5 1.5H7A1.5 1.5 0 0 1 5.5 19v-7A1.5 1.5 0 0 1 7 10.5zM8 10.5V8a4 4 0 0 1 8 0v2.5M12 14.5v2',
  shield: 'M12 3.5l7.5 2.5v5.5c0 4.5-3 7.5-7.5 9-4.5-1.5-7.5-4.5-7.5-9V6zM9 11.8l2.2 2.2 4-4.2',
  eye: 'M2.5 12C5 7.5 8.2 5.5 12 5.5s7 2 9.5 6.5c-2.5 4.5-5.7 6.5-9.5 6.5S5 16.5 2.5 12zM12 9.2a2.8 2.8 0 1 0 0 5.6 2.8 2.8 0 0 0 0-5.6z',
  'eye-off': 'M3 9.5c2.5 4 5.5 5.8 9 5.8s6.5-1.8 9-5.8M5.8 13l-1.8 2.5M18.2 13l1.8 2.5M12 15.3v3',
  refresh: 'M19.5 11a7.5 7.5 0 0 0-13.5-3.5M4.5 13A7.5 7.5 0 0 0 18 16.5M6 3.5v4h4M18 20.5v-4h-4',
  edit: 'M4.5 19.5l1-4.2L16 4.8a1.7 1.7 0 0 1 2.4 0l.8.8a1.7 1.7 0 0 1 0 2.4L8.7 18.5zM14 7l3 3',
  copy: 'M9.5 8.5h9a1 1 0 0 1 1 1v9.5a1 1 0 0 1-1 1h-9a1 1 0 0 1-1-1V9.5a1 1 0 0 1 1-1zM15.5 8.5V5a1 1 0 0 0-1-1h-9a1 1 0 0 0-1 1v9.5a1 1 0 0 0 1 1h3',
  trash: 'M4.5 7h15M9.5 7V4.5h5V7M6.5 7l.8 12.5h9.4L17.5 7M10.2 11v5M13.8 11v5',
  phone: 'M8.5 3h7A1.5 1.5 0 0 1 17 4.5v15a1.5 1.5 0 0 1-1.5 1.5h-7A1.5 1.5 0 0 1 7 19.5v-15A1.5 1.5 0 0 1 8.5 3zM11 18h2',
  document:
    'M7 3.5h7l4.5 4.5v11a1.5 1.5 0 0 1-1.5 1.5H7A1.5 1.5 0 0 1 5.5 19V5A1.5 1.5 0 0 1 7 3.5zM13.5 3.5V8.5h5M9 13h6M9 16.5h4',
  list: 'M9 6.5h11M9 12h11M9 17.5h11M4.5 6.5h.01M4.5 12h.01M4.5 17.5h.01',
  grip: 'M9 7h.01M15 7h.01M9 12h.01M15 12h.01M9 17h.01M15 17h.01',
  'word-card':
    'M6 4.5h12A1.5 1.5 0 0 1 19.5 6v12a1.5 1.5 0 0 1-1.5 1.5H6A1.5 1.5 0 0 1 4.5 18V6A1.5 1.5 0 0 1 6 4.5zM8.7 16L12 8l3.3 8M10 13.3h4',
  'text-size': 'M3 18.5L7.5 6 12 18.5M4.5 14.5h6M14 18.5l3.2-8.5 3.3 8.5M15 16h4.5',
  calendar:
    'M5.5 5.5h13A1.5 1.5 0 0 1 20 7v11.5a1.5 1.5 0 0 1-1.5 1.5h-13A1.5 1.5 0 0 1 4 18.5V7a1.5 1.5 0 0 1 1.5-1.5zM4 10.5h16M8.5 3.5v4M15.5 3.5v4',
  clock: 'M12 3.5a8.5 8.5 0 1 0 0 17 8.5 8.5 0 0 0 0-17zM12 7.5V12l3 2',
  bell: 'M6 16.5c1-1.5 1-3 1-6a5 5 0 0 1 10 0c0 3 0 4.5 1 6zM10 20h4M12 3.5v2',
  chat: 'M12 4.5c5 0 8.5 3 8.5 7s-3.5 7-8.5 7c-1 0-2-.1-3-.4L4.5 20l1-3.7c-1.3-1.3-2-2.9-2-4.8 0-4 3.5-7 8.5-7zM8.5 11.5h.01M12 11.5h.01M15.5 11.5h.01',
  send: 'M20.5 3.5L3.5 10l7 3.5 3.5 7zM10.5 13.5l4-4',
  image:
    'M5.5 4.5h13A1.5 1.5 0 0 1 20 6v12a1.5 1.5 0 0 1-1.5 1.5h-13A1.5 1.5 0 0 1 4 18V6a1.5 1.5 0 0 1 1.5-1.5zM4.5 17l4.5-5 3.5 3.5 2.5-2.5 4.5 4M15 8.5h.01',
  camera:
    'M5 7.5h3L9.5 5h5L16 7.5h3A1.5 1.5 0 0 1 20.5 9v9a1.5 1.5 0 0 1-1.5 1.5H5A1.5 1.5 0 0 1 3.5 18V9A1.5 1.5 0 0 1 5 7.5zM12 10a3.3 3.3 0 1 0 0 6.6A3.3 3.3 0 0 0 12 10z',
  download: 'M12 4v11M7.5 11l4.5 4.5 4.5-4.5M5 19.5h14',
  share: 'M12 15V4M8 7.5L12 3.5l4 4M6.5 11.5h-1V20h13v-8.5h-1',
  'external-link': 'M11 5.5H5.5v13h13V13M14 4.5h5.5V10M19 5l-8 8',
  link: 'M10 14a4 4 0 0 0 5.7 0l3-3A4 4 0 0 0 13 5.3l-1 1M14 10a4 4 0 0 0-5.7 0l-3 3a4 4 0 0 0 5.7 5.7l1-1',
  people:
    'M9 4.5a3.5 3.5 0 1 0 0 7 3.5 3.5 0 0 0 0-7zM2.5 19.5c0-3.5 2.8-5.5 6.5-5.5s6.5 2 6.5 5.5M15.5 5a3.3 3.3 0 0 1 0 6M18 14.5c2.2.7 3.5 2.5 3.5 5',
  'sign-out': 'M14 4.5H6.5v15H14M11 12h9.5M17 8l4 4-4 4',
  info: 'M12 3.5a8.5 8.5 0 1 0 0 17 8.5 8.5 0 0 0 0-17zM12 11.5v4.5M12 8h.01',
  question:
    'M12 3.5a8.5 8.5 0 1 0 0 17 8.5 8.5 0 0 0 0-17zM9.5 9.7c.2-1.5 1.3-2.2 2.5-2.2 1.5 0 2.6 1 2.6 2.3 0 1.8-2.5 2-2.5 3.7M12.1 16.5h.01',
  warning: 'M12 4.5L3.5 19h17zM12 10v4.5M12 16.8h.01',
  offline: 'M7.5 18.5h9.5a3.5 3.5 0 0 0 .5-7A5.5 5.5 0 0 0 7 10.5a4 4 0 0 0 .5 8zM9.5 13v.5M14.5 13v.5M10 16.2a2.5 2.5 0 0 1 4 0',
  tools: 'M14.5 6.5a4 4 0 0 1 5-1L17 8l1 1.5 1.5.5 1-2.5a4 4 0 0 1-5.5 5L8 20a2.1 2.1 0 0 1-3.5-2.8L12 10a4 4 0 0 1 2.5-3.5z',
} as const;

/** The forms of tabs that are open: the same things, filled. */
const filled: Partial<Record<IconName, { readonly body: string; readonly cut: string }>> = {
  bookshelf: { body: 'M4.5 4H8v13H4.5zM8 7h4v10H8zM13.8 7.3l3.4-.9 2.6 9.7-3.4.9zM3 20.5h18', cut: 'M8 6v10.5' },
  wordbook: {
    body: 'M7 3.5h10a2 2 0 0 1 2 2v13a2 2 0 0 1-2 2H7a2 2 0 0 1-2-2v-13a2 2 0 0 1 2-2zM3.5 8.5H6M3.5 15.5H6',
    cut: 'M12.3 8.2l1.1 2.3 2.5.3-1.8 1.8.4 2.5-2.2-1.2-2.3 1.2.5-2.5-1.8-1.8 2.5-.3z',
  },
  dictionary: {
    body: 'M10.5 3.5a7 7 0 1 0 0 14 7 7 0 0 0 0-14zM20.5 20.5l-5-5',
    cut: 'M8 13l2.5-5.5L13 13M8.9 11.3h3.2',
  },
  statistics: { body: 'M5 13.5h2.5v6H5zM10.8 4.5h2.5v15h-2.5zM16.5 9H19v10.5h-2.5z', cut: '' },
  me: {
    body: 'M12 3.5a8.5 8.5 0 1 0 0 17 8.5 8.5 0 0 0 0-17z',
    cut: 'M9 10v.5M15 10v.5M8.5 14.2a4.3 4.3 0 0 0 7 0',
  },
  star: { body: lines.star, cut: '' },
  heart: { body: lines.heart, cut: '' },
  play: { body: lines.play, cut: '' },
  stop: { body: lines.stop, cut: '' },
  badge: { body: lines.badge, cut: '' },
};

export type IconName = keyof typeof lines;

export const iconNames = Object.keys(lines) as IconName[];

interface IconProps extends Omit<SVGProps<SVGSVGElement>, 'name'> {
  readonly name: IconName;
  /** In pixels at the normal text size; it grows with the text. */
  readonly size?: number;
  /** The filled form, for what is open, chosen or kept. */
  readonly selected?: boolean;
}

/** Decoration: what it stands for is said by the text or the label beside it. */
export function Icon({ name, size = 24, selected = false, ...rest }: IconProps) {
  const solid = selected ? filled[name] : undefined;
  const side = `${size / 16}rem`;
  return (
    <svg
      viewBox="0 0 24 24"
      width={side}
      height={side}
      aria-hidden="true"
      {...rest}
      className={`${styles.icon} ${rest.className ?? ''}`}
    >
      <path d={solid?.body ?? lines[name]} fill={solid && 'currentColor'} />
      {solid?.cut && <path d={solid.cut} className={styles.cut} />}
    </svg>
  );
}

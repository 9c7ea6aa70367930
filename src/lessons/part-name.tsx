import styles from './part-name.module.css';
import type { DestinationLook } from './section-look';

/** Names a part of a book and its group over what is in it. Where the bar of the page has the name, it is only read aloud. */
export function PartName({ group, title }: Pick<DestinationLook, 'group' | 'title'>) {
  return (
    <hgroup className={styles.name}>
      <p className={styles.group}>{group}</p>
      <h2>{title}</h2>
    </hgroup>
  );
}

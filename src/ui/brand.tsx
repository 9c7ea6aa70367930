import { useText } from '../l10n/use-text';
import styles from './brand.module.css';
import { appTitleForLocale, brandSloganFor } from './locale-look';
import { usePictureSource } from './picture';

const address = '/assets/branding/app_icon.svg';

export function BrandIcon({ size }: { readonly size: number }) {
  const { source, loaded, failed } = usePictureSource(address, address);
  // A guardian who signs out without a connection sees its place empty, not a broken picture.
  if (!source) return <span style={{ width: size, height: size }} />;
  return <img src={source} alt="" width={size} height={size} className={styles.icon} onLoad={loaded} onError={failed} />;
}

/** The app's name and slogan, for pages that welcome the user. */
export function BrandHeader() {
  const { locale } = useText();
  return (
    <header className={styles.header}>
      <BrandIcon size={76} />
      <h1>{appTitleForLocale(locale)}</h1>
      <p>{brandSloganFor(locale)}</p>
    </header>
  );
}

import { useText } from '../l10n/use-text';
import styles from './brand.module.css';
import { appTitleForLocale, brandSloganFor } from './locale-look';

export function BrandIcon({ size }: { readonly size: number }) {
  return <img src="/assets/branding/app_icon_320.png" alt="" width={size} height={size} className={styles.icon} />;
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

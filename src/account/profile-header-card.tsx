import type { Loader } from '../base/loader';
import { textsOf } from '../l10n/use-text';
import { Button } from '../ui/button';
import { Card } from '../ui/card';
import { TrailingChevron } from '../ui/list-row';
import { usePages } from '../ui/pages';
import { Picture } from '../ui/picture';
import { Skeleton } from '../ui/skeleton';
import { Spinner } from '../ui/spinner';
import { useLoaded } from '../ui/use-loaded';
import styles from './profile-header-card.module.css';
import { accountSummaryLine, loginProviderLabel, profileDisplayName } from './profile-texts';
import type { UserProfile } from './user-profile';

const { useText } = textsOf('account');

/** Whose account this is, and the way to change it. An older profile stays when a newer one can't be loaded. */
export function ProfileHeaderCard({ profile: loader }: { readonly profile: Loader<UserProfile> }) {
  const text = useText();
  const pages = usePages();
  const { content: profile, failure, loading } = useLoaded(loader);
  const failed = failure !== null;
  return (
    <Card tone="teal" className={styles.card}>
      <Picture address={profile?.avatarUrl ?? null} icon="me" className={styles.avatar} />
      <div className={styles.texts}>
        <h2>
          {/* Reaches over the whole card; what lies above it can be pressed by itself. */}
          <button
            type="button"
            title={text.profileEditor.title}
            className={styles.edit}
            onClick={() => void pages.push('editProfile')}
          >
            {profile || failed ? profileDisplayName(profile, text) : <Skeleton width="9rem" />}
          </button>
        </h2>
        {profile && <p>{accountSummaryLine(profile, text)}</p>}
        {profile?.currentLoginProvider?.trim() && (
          <p>{text.me.signedInWith({ method: loginProviderLabel(profile.currentLoginProvider, text) })}</p>
        )}
        {!profile && (failed ? <p className={styles.failure}>{text.me.loadProfileFailed}</p> : <p>{text.me.loadingProfile}</p>)}
      </div>
      {profile && <TrailingChevron />}
      {!profile && !failed && <Spinner size={18} />}
      {!profile && failed && (
        <Button kind="text" size="small" className={styles.retry} busy={loading} onClick={() => void loader.load()}>
          {text.shell.retry}
        </Button>
      )}
    </Card>
  );
}

import { useState } from 'react';
import { useText } from '../l10n/use-text';
import { Button } from '../ui/button';
import { Card } from '../ui/card';
import { Picture } from '../ui/picture';
import { Skeleton } from '../ui/skeleton';
import { Spinner } from '../ui/spinner';
import styles from './profile-header-card.module.css';
import { accountSummaryLine, loginProviderLabel, profileDisplayName } from './profile-texts';
import type { UserProfile } from './user-profile';

interface ProfileHeaderCardProps {
  readonly profile: UserProfile | null;
  readonly failed: boolean;
  readonly onRetry: () => Promise<void>;
}

/** Whose account this is. An older profile stays when a newer one can't be loaded. */
export function ProfileHeaderCard({ profile, failed, onRetry }: ProfileHeaderCardProps) {
  const text = useText();
  const [retrying, setRetrying] = useState(false);
  const retry = async () => {
    setRetrying(true);
    await onRetry();
    setRetrying(false);
  };
  return (
    <Card tone="teal" className={styles.card}>
      <Picture address={profile?.avatarUrl ?? null} icon="me" className={styles.avatar} />
      <div className={styles.texts}>
        <h2>{profile || failed ? profileDisplayName(profile, text) : <Skeleton width="9rem" />}</h2>
        {profile && <p>{accountSummaryLine(profile, text)}</p>}
        {profile?.currentLoginProvider?.trim() && (
          <p>{text.me.signedInWith({ method: loginProviderLabel(profile.currentLoginProvider, text) })}</p>
        )}
        {!profile && (failed ? <p className={styles.failure}>{text.me.loadProfileFailed}</p> : <p>{text.me.loadingProfile}</p>)}
      </div>
      {!profile && !failed && <Spinner size={18} />}
      {!profile && failed && (
        <Button kind="text" size="small" busy={retrying} onClick={() => void retry()}>
          {text.notifications.retry}
        </Button>
      )}
    </Card>
  );
}

import { useEffect } from 'react';
import { describeErrorForUser } from '../foundation/api-errors';
import type { ServiceRegion } from '../foundation/region';
import { textsOf } from '../l10n/use-text';
import { takesPhotos } from '../ui/choose-file';
import { useDialogPlace } from '../ui/dialog-place';
import { ListCard, ListRow } from '../ui/list-row';
import { LoadView } from '../ui/load-view';
import { PageFrame } from '../ui/page-frame';
import { usePages } from '../ui/pages';
import { useSending } from '../ui/use-sending';
import { AccountSection } from './account-section';
import { AvatarEditorCard } from './avatar-editor-card';
import styles from './edit-profile-page.module.css';
import { emailStatusText, loginProviderLabel, phoneStatusText } from './profile-texts';
import { isEmailVerified, isPhoneVerified, type UserProfile, type UserProfileApi } from './user-profile';
import { UsernameDialog } from './username-dialog';

const { useText } = textsOf('account');

interface EditProfilePageProps {
  readonly userProfile: UserProfileApi;
  readonly region: ServiceRegion;
  readonly operatingSystem: string;
  readonly serviceTime: () => number;
}

export function EditProfilePage({ userProfile, region, operatingSystem, serviceTime }: EditProfilePageProps) {
  const { profileEditor: text } = useText();
  const avatar = useSending((error) => text.uploadPhotoFailed({ error: describeErrorForUser(error) }));
  useEffect(() => void userProfile.profile.load(), [userProfile]);
  return (
    <PageFrame title={text.title}>
      <LoadView loader={userProfile.profile} describe={(error) => text.loadFailed({ error: describeErrorForUser(error) })}>
        {(profile) => (
          <>
            <AvatarEditorCard
              userProfile={userProfile}
              avatarUrl={profile.avatarUrl}
              camera={takesPhotos() && operatingSystem !== 'ohos'}
              sending={avatar}
            />
            <ProfileDetailsCard {...{ userProfile, profile, region, serviceTime }} saving={avatar.busy} />
          </>
        )}
      </LoadView>
    </PageFrame>
  );
}

const statusOf = (status: string, verified: boolean) => (verified ? status : <span className={styles.unverified}>{status}</span>);

interface ProfileDetailsCardProps extends Pick<EditProfilePageProps, 'userProfile' | 'region' | 'serviceTime'> {
  readonly profile: UserProfile;
  /** The picture: one change of the profile at a time. */
  readonly saving: boolean;
}

function ProfileDetailsCard({ userProfile, profile, region, saving, serviceTime }: ProfileDetailsCardProps) {
  const text = useText();
  const { profileEditor } = text;
  const pages = usePages();
  const [dialog, show] = useDialogPlace();
  const username = profile.username?.trim() ?? '';
  const rename = () => show((frame) => <UsernameDialog {...frame} userProfile={userProfile} username={username} />);
  return (
    <AccountSection title={profileEditor.accountInfo}>
      <ListCard>
        <ListRow
          icon="edit"
          tone="coral"
          title={profileEditor.username}
          value={username || profileEditor.notSet}
          data-testid="profile-editor-username"
          disabled={saving}
          onClick={rename}
        />
        <ListRow
          icon="lock"
          title={profileEditor.primaryMethod}
          value={loginProviderLabel(profile.provider, text)}
          data-testid="profile-editor-primary-login"
        />
        {profile.currentLoginProvider?.trim() && (
          <ListRow
            icon="check"
            title={profileEditor.currentMethod}
            value={loginProviderLabel(profile.currentLoginProvider, text)}
            data-testid="profile-editor-current-login"
          />
        )}
        {region === 'CN' && (
          <ListRow
            icon="phone"
            title={profileEditor.phoneNumber}
            value={statusOf(phoneStatusText(profile, text, serviceTime()), isPhoneVerified(profile))}
            data-testid="profile-editor-phone"
            disabled={saving}
            onClick={() => void pages.push('phone')}
          />
        )}
        <ListRow
          icon="send"
          title={profileEditor.email}
          value={statusOf(emailStatusText(profile, text), isEmailVerified(profile))}
          data-testid="profile-editor-email"
        />
      </ListCard>
      {dialog}
    </AccountSection>
  );
}

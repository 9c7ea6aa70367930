import { useEffect } from 'react';
import type { ServiceRegion } from '../foundation/region';
import { textsOf } from '../l10n/use-text';
import { locationOf } from '../ui/addresses';
import { takesPhotos } from '../ui/choose-file';
import { useDialogPlace } from '../ui/dialog-place';
import { ListCard, ListRow } from '../ui/list-row';
import { LoadView } from '../ui/load-view';
import { PageFrame } from '../ui/page-frame';
import { usePages } from '../ui/pages';
import { AvatarEditorCard } from './avatar-editor-card';
import { emailStatusText, loginProviderLabel, phoneStatusText } from './profile-texts';
import type { UserProfile, UserProfileApi } from './user-profile';
import { UsernameDialog } from './username-dialog';

const { useText } = textsOf('account');

interface EditProfilePageProps {
  readonly userProfile: UserProfileApi;
  readonly region: ServiceRegion;
  readonly operatingSystem: string;
}

export function EditProfilePage({ userProfile, region, operatingSystem }: EditProfilePageProps) {
  const { profileEditor: text } = useText();
  useEffect(() => void userProfile.profile.load(), [userProfile]);
  return (
    <PageFrame title={text.title} backTo={locationOf('me')}>
      <LoadView loader={userProfile.profile}>
        {(profile) => (
          <>
            <AvatarEditorCard
              userProfile={userProfile}
              avatarUrl={profile.avatarUrl}
              camera={takesPhotos() && operatingSystem !== 'ohos'}
            />
            <ProfileDetailsCard userProfile={userProfile} profile={profile} region={region} />
          </>
        )}
      </LoadView>
    </PageFrame>
  );
}

interface ProfileDetailsCardProps extends Pick<EditProfilePageProps, 'userProfile' | 'region'> {
  readonly profile: UserProfile;
}

function ProfileDetailsCard({ userProfile, profile, region }: ProfileDetailsCardProps) {
  const text = useText();
  const { profileEditor } = text;
  const pages = usePages();
  const [dialog, show] = useDialogPlace();
  const username = profile.username?.trim() ?? '';
  const rename = () => show((frame) => <UsernameDialog {...frame} userProfile={userProfile} username={username} />);
  return (
    <>
      <ListCard>
        <ListRow
          icon="edit"
          tone="coral"
          title={profileEditor.username}
          value={username || profileEditor.notSet}
          data-testid="profile-editor-username"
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
            value={phoneStatusText(profile, text)}
            data-testid="profile-editor-phone"
            onClick={() => void pages.push('phone')}
          />
        )}
        <ListRow
          icon="send"
          title={profileEditor.email}
          value={emailStatusText(profile, text)}
          data-testid="profile-editor-email"
        />
      </ListCard>
      {dialog}
    </>
  );
}

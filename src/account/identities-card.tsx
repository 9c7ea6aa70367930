import { textsOf } from '../l10n/use-text';
import { useAsk } from '../ui/ask';
import { Button } from '../ui/button';
import { useDialogPlace } from '../ui/dialog-place';
import { Failure } from '../ui/failure';
import { ListCard } from '../ui/list-row';
import { useMessenger } from '../ui/messenger-view';
import { usePages } from '../ui/pages';
import { Pill } from '../ui/pill';
import type { Sending } from '../ui/use-sending';
import { accountErrorCode } from './account-errors';
import { isSms, providerCode, type AccountIdentity, type AccountOverview } from './account-records';
import { AccountSection } from './account-section';
import type { AccountSecurity } from './account-security';
import { ActionRow } from './action-row';
import { BindSmsDialog } from './bind-sms-dialog';
import styles from './identities-card.module.css';
import { loginProviderLabel, maskEmail } from './profile-texts';
import { linkedText } from './security-notices';
import { UnbindDialog } from './unbind-dialog';

const { useText } = textsOf('account');

interface IdentitiesCardProps {
  readonly security: AccountSecurity;
  readonly account: AccountOverview | null;
  readonly identities: readonly AccountIdentity[];
  readonly sending: Sending;
  readonly busy: boolean;
}

/** The ways to sign in: those that are there, and what can be added. */
export function IdentitiesCard({ security, account, identities, sending, busy }: IdentitiesCardProps) {
  const text = useText();
  const { accountSecurity } = text;
  const [dialog, show] = useDialogPlace();
  const { showSnackMessage } = useMessenger();
  const tellDone = (done: string) => showSnackMessage(done, { tone: 'success', replace: true });
  const makePrimary = (identity: AccountIdentity) =>
    sending.send(async () => {
      await security.makePrimary(identity);
      tellDone(accountSecurity.primaryUpdated);
    });
  // Outside China there is no sign-in by text message.
  const shown = security.region === 'CN' ? identities : identities.filter((identity) => !isSms(identity));
  const candidates = security.bindCandidates(identities);
  return (
    <AccountSection title={accountSecurity.signInMethods}>
      <ListCard>
        {shown.map((identity) => (
          <IdentityTile
            key={identity.id}
            identity={identity}
            others={shown.length > 1}
            busy={busy}
            onPrimary={() => void makePrimary(identity)}
            onUnbind={() => show((frame) => <UnbindDialog {...frame} {...{ security, account, identity, sending, tellDone }} />)}
          />
        ))}
        {security.region === 'CN' && !identities.some(isSms) && (
          <SmsTile
            verified={account?.phoneVerified ?? false}
            busy={busy || account === null}
            onBind={() => show((frame) => <BindSmsDialog {...frame} security={security} />)}
          />
        )}
        {candidates.length > 0 && <BindTile {...{ security, account, candidates, sending, busy, tellDone }} />}
      </ListCard>
      <Failure>{sending.failure}</Failure>
      {dialog}
    </AccountSection>
  );
}

interface IdentityTileProps {
  readonly identity: AccountIdentity;
  readonly others: boolean;
  readonly busy: boolean;
  readonly onPrimary: () => void;
  readonly onUnbind: () => void;
}

function IdentityTile({ identity, others, busy, onPrimary, onUnbind }: IdentityTileProps) {
  const text = useText();
  const { accountSecurity } = text;
  const { provider, primary, displayName, displayNameSource, maskedIdentifier, providerEmail } = identity;
  const label = loginProviderLabel(provider, text);
  const key = `account-security.identity.${provider.trim()}`;
  // Services in China name these in Chinese alone.
  const foreign = displayNameSource === 'BOUND_PROVIDER' && !text.locale.startsWith('zh');
  const linked = accountSecurity.providerLinked({ provider: label });
  const detail = foreign ? linked : displayName || maskedIdentifier || maskEmail(providerEmail) || linked;
  return (
    <ActionRow
      data-testid={`${key}.tile`}
      icon={isSms(identity) ? 'phone' : 'chat'}
      title={label}
      note={
        <>
          {detail}
          {primary && others && <span className={styles.hint}>{accountSecurity.primaryNote}</span>}
        </>
      }
      value={primary && <Pill tone="sun">{accountSecurity.primary}</Pill>}
    >
      {!primary && (
        <>
          <Button
            kind="tonal"
            tone="secondary"
            size="small"
            disabled={busy}
            data-testid={`${key}.set-primary`}
            onClick={onPrimary}
          >
            {accountSecurity.makePrimary}
          </Button>
          {others && (
            <Button kind="outlined" tone="danger" size="small" disabled={busy} data-testid={`${key}.unbind`} onClick={onUnbind}>
              {isSms(identity) ? accountSecurity.turnOffSms : accountSecurity.unlink}
            </Button>
          )}
        </>
      )}
    </ActionRow>
  );
}

interface SmsTileProps {
  readonly verified: boolean;
  readonly busy: boolean;
  readonly onBind: () => void;
}

/** Signing in by text message, while it is off. It takes a verified number. */
function SmsTile({ verified, busy, onBind }: SmsTileProps) {
  const text = useText();
  const { accountSecurity } = text;
  const pages = usePages();
  return (
    <ActionRow
      data-testid="account-security.identity.SMS.bind-tile"
      icon="phone"
      title={text.profileFormatters.smsSignIn}
      note={verified ? accountSecurity.verifiedSmsOff : accountSecurity.verifyToTurnOnSms}
    >
      {verified ? (
        <Button kind="tonal" size="small" disabled={busy} data-testid="account-security.bind-sms" onClick={onBind}>
          {accountSecurity.turnOn}
        </Button>
      ) : (
        <Button
          kind="tonal"
          size="small"
          disabled={busy}
          data-testid="account-security.verify-phone"
          onClick={() => void pages.push('phone')}
        >
          {accountSecurity.verify}
        </Button>
      )}
    </ActionRow>
  );
}

interface BindTileProps extends Omit<IdentitiesCardProps, 'identities'> {
  readonly candidates: readonly string[];
  readonly tellDone: (done: string) => void;
}

function BindTile({ security, account, candidates, sending, busy, tellDone }: BindTileProps) {
  const text = useText();
  const { accountSecurity } = text;
  const { weChatManageNeedsMobile, bindUnsupported } = text.me.accountErrors;
  const ask = useAsk();

  const link = async (code: string): Promise<void> => {
    try {
      await security.bindProvider(code);
      tellDone(linkedText(code, account, text));
    } catch (error) {
      if (accountErrorCode(error) !== 'IDENTITY_OCCUPIED_ACTIVE') throw error;
      await tellOccupied(code);
    }
  };

  /** Another account has this way to sign in. How to free it takes more words than a failure has. */
  const tellOccupied = (code: string) => {
    const names = new Map(Object.entries(accountSecurity.thisMethod));
    return ask({
      title: accountSecurity.providerLinkedElsewhere({
        provider: names.get(code.toLowerCase()) ?? accountSecurity.thisMethod.other,
      }),
      text: accountSecurity.providerLinkedElsewhereNote({ provider: loginProviderLabel(code, text) }),
      yes: accountSecurity.gotIt,
      'data-testid': 'account-security.identity-occupied-dialog',
    });
  };

  return (
    <ActionRow
      icon="link"
      title={accountSecurity.linkMore}
      note={security.hasWechat ? accountSecurity.signInMethodsNote : security.isOnWeb ? weChatManageNeedsMobile : bindUnsupported}
    >
      {candidates.map((code) => {
        const provider = loginProviderLabel(code, text);
        return (
          <Button
            key={code}
            kind="tonal"
            size="small"
            disabled={busy || !security.hasWechat}
            data-testid={`account-security.bind-social.${providerCode(code)}`}
            onClick={() => void sending.send(() => link(code))}
          >
            {accountSecurity.linkProvider({ provider })}
          </Button>
        );
      })}
    </ActionRow>
  );
}

import { textsOf } from '../l10n/use-text';
import { useAsk } from '../ui/ask';
import { Button } from '../ui/button';
import { useDialogPlace } from '../ui/dialog-place';
import { ListCard } from '../ui/list-row';
import { usePages } from '../ui/pages';
import { Pill } from '../ui/pill';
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
import type { AccountAction } from './use-account-action';

const { useText } = textsOf('account');

interface IdentitiesCardProps {
  readonly security: AccountSecurity;
  readonly account: AccountOverview | null;
  readonly identities: readonly AccountIdentity[];
  readonly action: AccountAction;
}

/** The ways to sign in: those that are there, and what can be added. */
export function IdentitiesCard({ security, account, identities, action }: IdentitiesCardProps) {
  const text = useText();
  const { accountSecurity } = text;
  const [dialog, show] = useDialogPlace();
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
            busy={action.busy}
            onPrimary={() => void action.run(() => security.makePrimary(identity), accountSecurity.primaryUpdated)}
            onUnbind={() => show((frame) => <UnbindDialog {...frame} {...{ security, account, identity, action }} />)}
          />
        ))}
        {security.region === 'CN' && !identities.some(isSms) && (
          <SmsTile
            verified={account?.phoneVerified ?? false}
            busy={action.busy || account === null}
            onBind={() => show((frame) => <BindSmsDialog {...frame} security={security} />)}
          />
        )}
        {candidates.length > 0 && <BindTile {...{ security, account, action, candidates }} />}
      </ListCard>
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

interface BindTileProps extends Pick<IdentitiesCardProps, 'security' | 'account' | 'action'> {
  readonly candidates: readonly string[];
}

function BindTile({ security, account, candidates, action }: BindTileProps) {
  const text = useText();
  const { accountSecurity } = text;
  const { weChatManageNeedsMobile, bindUnsupported } = text.me.accountErrors;
  const ask = useAsk();

  /** Another account has this way to sign in. How to free it takes more words than a toast has. */
  const tellOccupied = (error: unknown, code: string): boolean => {
    if (accountErrorCode(error) !== 'IDENTITY_OCCUPIED_ACTIVE') return false;
    const names = new Map(Object.entries(accountSecurity.thisMethod));
    void ask({
      title: accountSecurity.providerLinkedElsewhere({
        provider: names.get(code.toLowerCase()) ?? accountSecurity.thisMethod.other,
      }),
      text: accountSecurity.providerLinkedElsewhereNote({ provider: loginProviderLabel(code, text) }),
      yes: accountSecurity.gotIt,
      'data-testid': 'account-security.identity-occupied-dialog',
    });
    return true;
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
            disabled={action.busy || !security.hasWechat}
            data-testid={`account-security.bind-social.${providerCode(code)}`}
            onClick={() =>
              void action.run(
                () => security.bindProvider(code),
                linkedText(code, account, text),
                (error) => tellOccupied(error, code),
              )
            }
          >
            {accountSecurity.linkProvider({ provider })}
          </Button>
        );
      })}
    </ActionRow>
  );
}

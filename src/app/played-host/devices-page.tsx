import { Column } from '../../ui/column';
import { ListCard, ListRow } from '../../ui/list-row';
import { becomeDevice, chosenDevice, playedDevices } from './devices';
import { heldWidget } from './played-widgets';

/** Lets a developer choose what the browser plays. */
export function DevicesPage() {
  const chosen = chosenDevice();
  const widget = heldWidget();
  const devices = [
    ['browser', 'This browser'] as const,
    ...Object.entries(playedDevices).map(([name, { title }]) => [name, title] as const),
  ];
  return (
    <Column>
      <h1>Which device should this be?</h1>
      <ListCard>
        {devices.map(([name, title]) => (
          <ListRow
            key={name}
            icon="phone"
            title={title}
            value={title === (chosen?.title ?? 'This browser') && 'now'}
            onClick={() => void becomeDevice(name)}
          />
        ))}
      </ListCard>
      {widget && (
        <p>
          The widget on the home screen belongs to user {widget.viewerId} and was drawn at {widget.drawnAt}.
        </p>
      )}
    </Column>
  );
}

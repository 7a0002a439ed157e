/*
 * Passes prop events of the scene on to PropsManager, which shows the effect, and ignores events
 * without an item.
 */
using Kind = DefProto.Event.Types.EventType;

namespace Client;

public sealed partial class GameManager
{
    [SceneEvent(Kind.Props)]
    private void OnPropUsed(DefProto.Event sceneEvent)
    {
        if (sceneEvent.Item is { } item)
            PropsManager.Instance.ShowPropInstantEffect(sceneEvent.FromUid, sceneEvent.TargetUid, item.TypeId, item.Amount);
    }
}

using Kind = DefProto.Event.Types.EventType;

namespace Client;

public sealed partial class GameManager
{
    [SceneEvent(Kind.Props)]
    private void OnProp(DefProto.Event happening)
    {
        if (happening.Item is { } item)
            PropsManager.Instance.ShowPropInstantEffect(happening.FromUid, happening.TargetUid, item.TypeId, item.Amount);
    }
}

using Kind = DefProto.Event.Types.EventType;

namespace Client;

/// <summary>
/// Marks the method of <see cref="GameManager"/> that shows one kind of event from the server. The method receives the event.
/// </summary>
[AttributeUsage(AttributeTargets.Method)]
public sealed class SceneEventAttribute(Kind kind) : Attribute
{
    public Kind Kind => kind;
}

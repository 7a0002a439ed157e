using Kind = DefProto.Event.Types.EventType;

namespace Client;

/// <summary>
/// Marks the method of <see cref="GameManager"/> that shows what the server's frames tell of a kind. Its one argument is
/// the happening.
/// </summary>
[AttributeUsage(AttributeTargets.Method)]
public sealed class SceneEventAttribute(Kind kind) : Attribute
{
    public Kind Kind => kind;
}

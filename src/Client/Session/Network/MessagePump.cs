namespace GameServer;

/// <summary>Delivers the server's messages in all scenes, at the beginning of each physics step.</summary>
[RunsAt(-1000)]
public sealed class MessagePump : Component
{
    private Action deliver = () => { };

    public static MessagePump Create(Action deliverMessages)
    {
        var thing = new SceneObject(nameof(GameService)) { SurvivesScenes = true };
        var made = thing.Add<MessagePump>();
        made.deliver = deliverMessages;
        return made;
    }

    protected override void OnStep() => deliver();
}

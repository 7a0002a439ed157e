namespace GameServer;

/// <summary>Hands over what the network brought, before anything else in a physics step, in every scene.</summary>
[RunsAt(-1000)]
public sealed class MessagePump : Component
{
    private Action deliver = () => { };

    public static MessagePump Make(Action deliver)
    {
        var thing = new SceneObject(nameof(GameService)) { SurvivesScenes = true };
        var made = thing.Add<MessagePump>();
        made.deliver = deliver;
        return made;
    }

    protected override void OnStep() => deliver();
}

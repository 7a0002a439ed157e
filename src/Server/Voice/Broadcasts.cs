using DefProto;

namespace Server;

/// <summary>The room in which everybody hears the host, and those on the stage.</summary>
public sealed class Broadcasts : Feature
{
    private const string Room = "family";
    private static readonly TimeSpan CheckTime = TimeSpan.FromSeconds(1);
    private static readonly Refusal NotTheHost = new("OBE-062", "只有主持人可以这样做");

    public Broadcasts(ParkServer server) : base(server) => server.Clock.Every(CheckTime, EndForgotten);

    internal bool IsSpeaking(Player player) => player.Scene?.Get<State>().Speaker == player;

    [Route("room.voice.global")]
    public Answer<SCSceneVoiceGlobal> Switch(Player player, Scene scene, CSSceneVoiceGlobal request)
    {
        if (!IsHost(player)) return NotTheHost;
        Switch(scene, request.State == CSSceneVoiceGlobal.Types.State.Open ? player : null);
        return new SCSceneVoiceGlobal();
    }

    public override void Describe(Player player, SCLogin login)
    {
        login.User = login.User.Clone();
        login.User.FamilyChannelId = Room;
    }

    public override void OnJoined(Scene scene, Player player) =>
        player.Push("room.voice.global_push", Describe(scene.Get<State>().Speaker is not null));

    public override void OnLeaving(Scene scene, Player player)
    {
        if (scene.Get<State>().Speaker == player) Switch(scene, null);
    }

    internal override bool MayHear(Player player, string room) => room == Room;

    /// <summary>Everybody may listen here, but not everybody speak.</summary>
    internal bool MaySpeak(Player player, string room) =>
        room != Room || IsHost(player) || player.Scene?.Get<Performers>().Contains(player) == true;

    private static SCSceneVoiceGlobalUpdate Describe(bool isOn) =>
        new() { State = isOn ? SCSceneVoiceGlobalUpdate.Types.State.Open : SCSceneVoiceGlobalUpdate.Types.State.Close };

    private static void Switch(Scene scene, Player? speaker)
    {
        scene.Get<State>().Speaker = speaker;
        scene.Push("room.voice.global_push", Describe(speaker is not null));
    }

    private bool IsHost(Player player) => Server.Get<Contests>().IsHost(player);

    /// <summary>A broadcast is over when somebody else is the host, or their contest begins.</summary>
    private void EndForgotten()
    {
        var isPlaying = Server.Get<Contests>().Playing is not null;
        foreach (var scene in Server.Get<Scenes>().All)
            if (scene.Get<State>().Speaker is { } speaker && (isPlaying || !IsHost(speaker))) Switch(scene, null);
    }

    private sealed class State
    {
        public Player? Speaker { get; set; }
    }
}

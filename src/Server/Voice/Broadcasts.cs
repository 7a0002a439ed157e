using DefProto;

namespace Server;

/// <summary>The room in which everybody hears the host, and those on the stage.</summary>
public sealed class Broadcasts(ParkServer server) : Feature(server)
{
    private const string Room = "family";
    private static readonly Refusal NotTheHost = new("OBE-062", "只有主持人可以这样做");

    [Route("room.voice.global")]
    public Answer<SCSceneVoiceGlobal> Switch(Player player, Scene scene, CSSceneVoiceGlobal request)
    {
        if (!IsHost(player)) return NotTheHost;
        Tell(scene, request.State == CSSceneVoiceGlobal.Types.State.Open);
        return new SCSceneVoiceGlobal();
    }

    public override void Describe(Player player, SCLogin login)
    {
        login.User = login.User.Clone();
        login.User.FamilyChannelId = Room;
    }

    public override void OnJoined(Scene scene, Player player)
    {
        if (scene.Get<State>().IsOn) player.Push("room.voice.global_push", Describe(true));
    }

    /// <summary>Without its host a broadcast is over.</summary>
    public override void OnLeaving(Scene scene, Player player)
    {
        if (scene.Get<State>().IsOn && IsHost(player)) Tell(scene, false);
    }

    /// <summary>Everybody may listen here, but not everybody speak.</summary>
    internal static bool MaySpeak(Player player, string room) =>
        room != Room || IsHost(player) || player.Scene?.Get<Performers>().Contains(player) == true;

    private static bool IsHost(Player player) => player.Scene?.Info.HostPlayerUid == player.Uid;

    private static SCSceneVoiceGlobalUpdate Describe(bool isOn) =>
        new() { State = isOn ? SCSceneVoiceGlobalUpdate.Types.State.Open : SCSceneVoiceGlobalUpdate.Types.State.Close };

    private static void Tell(Scene scene, bool isOn)
    {
        scene.Get<State>().IsOn = isOn;
        scene.Push("room.voice.global_push", Describe(isOn));
    }

    private sealed class State
    {
        public bool IsOn { get; set; }
    }
}

namespace Client.Tests;

/// <summary>Ways into the contests in the woods.</summary>
public sealed partial class TestPark
{
    /// <summary>A player in the woods or at the stage asks to host, and does once the resident who did is done.</summary>
    public void LetHost(ParkPlayer player)
    {
        RunUntil(() => player.Self is not null);
        player.Do(() => GameService.Instance.SendCSSceneChat("我来主持", DefProto.CSSceneChat.Types.Type.Scene, null, null));
        RunUntil(() => player.Do(() => DataManager.Instance.activityRole) == ActivityRole.Host);
    }
}

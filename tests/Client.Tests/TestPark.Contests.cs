namespace Client.Tests;

/// <summary>Prepares contests in the woods.</summary>
public sealed partial class TestPark
{
    /// <summary>Makes a player the contest host. Waits until the resident who is hosting has finished.</summary>
    public void MakeContestHost(ParkPlayer player)
    {
        RunUntil(() => player.Self is not null);
        player.Do(() => GameService.Instance.SendCSSceneChat("我来主持", DefProto.CSSceneChat.Types.Type.Scene, null, null));
        RunUntil(() => player.Do(() => DataManager.Instance.activityRole) == ActivityRole.Host);
    }
}

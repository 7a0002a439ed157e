namespace Client.Tests;

/// <summary>Prepares contests in the woods.</summary>
public sealed partial class TestPark
{
    /// <summary>Makes a player ask to be the contest host, and waits until they get the role.</summary>
    public void MakeContestHost(ParkPlayer player)
    {
        RunUntil(() => player.Self is not null);
        player.Do(() => GameService.Instance.SendCSSceneChat("我来主持", DefProto.CSSceneChat.Types.Type.Scene, null, null));
        RunUntil(() => player.Do(() => DataManager.Instance.activityRole) == ActivityRole.Host);
    }
}

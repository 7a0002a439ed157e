using System.Globalization;

namespace Client;

/// <summary>Finds somebody in the scene by name, and takes the player there.</summary>
public sealed class FindPlayerController : UIPopWindow
{
    public RowList list;
    public InputField input;

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        input.Changed.Add(_ => InitTable());
        InitTable();
    }

    internal void Follow(long uid)
    {
        if (!GameManager.Instance.FollowPlayer(uid)) return;
        TrackPointManager.TrackPoint(
            TrackPointManager.EVENT_SEARCH_PLAYER, new Dictionary<string, string> { ["target_uid"] = uid.ToString(CultureInfo.InvariantCulture) });
        Close();
    }

    /// <summary>The player's team and partner come first.</summary>
    private void InitTable()
    {
        var data = DataManager.Instance;
        var team = data.selfTeamID > 0 ? data.GetTeamPlayerId(data.selfTeamID) ?? [] : [data.CPId];
        var found = GameManager.Instance.OtherPlayers.Values
            .Select(player => player.playerData)
            .Where(player => player.nick_name.Contains(input.Value, StringComparison.OrdinalIgnoreCase))
            .OrderByDescending(player => team.Contains(player.uid))
            .ToList();
        list.Show(found.Count, (row, index) => row.Get<FindPlayerItemController>()!.InitData(this, found[index]));
    }
}

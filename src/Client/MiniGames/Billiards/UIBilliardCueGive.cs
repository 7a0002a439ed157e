/*
 * Lets the player pick someone from the lobby and send them a cue. OnOpened copies the template
 * once per candidate and sets up the strip, OnFrame enlarges the portrait nearest the middle, and
 * OnClickGive sends the cue to that player. An index means the same player in playerItems and on
 * the strip, so both must keep the same order.
 */
using DefProto;

namespace Client;

/// <summary>The window in which a player chooses who gets a cue as a gift. Teammates are listed first.</summary>
public sealed class UIBilliardCueGive : UISubPopWindow
{
    private const float HintTime = 1;

    public UIRect itemTemplate;
    public Text msgText;
    public Text nameText;
    public Text btnText;
    public SnapStrip strip;

    private readonly List<(HouseGamePlayer Player, SceneObject View)> playerItems = [];
    private int currentCudId;
    /// <summary>
    /// Starts at -1, which matches no item, so that the first highlight writes the name.
    /// </summary>
    private int currentIndex = -1;
    /// <summary>
    /// Acted on in OnFrame, so the window closes on a later frame and not inside OnOpened or a
    /// reply.
    /// </summary>
    private bool closed;

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        currentCudId = arg is int id ? id : 0;
        GameService.Instance.RefreshAllMoney(0, 0, 0, "UIBilliardCueGive_Open", 0);
        var lobby = FormTeamDataManager.Instance;
        foreach (var player in new[] { lobby.GetPartner() }.OfType<HouseGamePlayer>().Concat(lobby.GetOthers())) AddPlayer(player);
        itemTemplate.Object.IsActive = false;
        if (playerItems.Count == 0)
        {
            closed = true;
            ToastTextQueue.ToastText("没有可赠送的玩家", HintTime);
            return;
        }
        Get<UIRect>()!.UpdateLayoutNow();
        // Leaves one item width of scrolling per step: 3 items of 200 in a view of 600 give 1000,
        // so 400 to scroll.
        strip.SetItems(playerItems.Count, strip.scroll.Content.Parent!.Width + itemTemplate.Size.X * (playerItems.Count - 1));
        var cues = CueManager.Instance;
        var name = TableManager.Instance.GetBilliards_CueByID(currentCudId)?.Name;
        msgText.Value = $"是否要赠送<color=#{cues.GetCueNameColor(currentCudId)}>{name}</color>给TA？";
        btnText.Value = $"送给TA（{cues.AllCues.GetValueOrDefault(currentCudId)?.Price ?? 0}金币）";
        HighlightSelectedPlayer();
    }

    public void OnClickGive()
    {
        if (playerItems.Count == 0) return;
        // A failed request leaves the window open, so the player can try again.
        CueManager.Instance.GiveCue(currentCudId, playerItems[strip.NearestIndex].Player.User.Uid, () =>
        {
            ToastTextQueue.ToastText("赠送成功", HintTime);
            closed = true;
        }, (code, _) => ToastTextQueue.ToastText("赠送失败" + (code == "OBE-506" ? ",目标玩家版本过低" : ""), HintTime));
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        if (closed) Close();
        else HighlightSelectedPlayer();
    }

    private void AddPlayer(HouseGamePlayer player)
    {
        var item = itemTemplate.Object.CopyTo(itemTemplate.Object.Parent!);
        item.IsActive = true;
        item.Get<UIFormTeamPlayer>()?.SetData(player, player.SlotId);
        // Taken before the item is added, so it is the item's own place in the list.
        var index = playerItems.Count;
        item.GetBelow<Button>()?.Click.Add(() => strip.ScrollTo(index));
        playerItems.Add((player, item));
    }

    /// <summary>Enlarges the portrait of the selected player in the middle, and shows their name.</summary>
    private void HighlightSelectedPlayer()
    {
        // At least 1, so that a single item does not cause a division by zero.
        var steps = Math.Max(playerItems.Count - 1, 1);
        for (var i = 0; i < playerItems.Count; i++)
        {
            // Distance from the middle, in items. With 3 players and a Ratio of 0.25, the first
            // two are 0.5 away and get scale 1.25, while the third is 1.5 away and stays at 1.
            var distance = MathF.Abs((float)i / steps - strip.Ratio) * steps;
            playerItems[i].View.Transform.LocalScale = Vector3.One * (1 + 0.5f * Math.Clamp(1 - distance, 0, 1));
        }
        if (playerItems.Count == 0 || strip.NearestIndex == currentIndex) return;
        currentIndex = strip.NearestIndex;
        nameText.Value = playerItems[currentIndex].Player.User?.Nickname ?? "";
    }
}

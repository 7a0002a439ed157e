namespace Client;

/// <summary>A player in the list of possible recipients of a purchase.</summary>
public sealed class GoodsBuyConfirmItemController : Component
{
    public Text textName;

    private GoodsBuyConfirmController mainController;
    private long uid;

    public void InitData(GoodsBuyConfirmController window, long receiverUid)
    {
        mainController = window;
        this.uid = receiverUid;
        textName.Value = GameManager.Instance.GetPlayer(receiverUid)?.playerData.nick_name ?? "未知玩家";
    }

    public void OnClickSelect() => mainController.OnSelectTarget(uid);
}

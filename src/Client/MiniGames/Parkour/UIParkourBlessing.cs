namespace Client;

/// <summary>
/// Offers the player a blessing for their teammate in a parkour race. Blessed players can restart at a statue after a fall.
/// </summary>
public sealed class UIParkourBlessing : UIPopWindow<UIParkourBlessing.Arg>
{
    public Text text1;
    public Text text2;
    public Text price;

    private Arg info = new();

    protected override void OnOpened(Arg? arg)
    {
        info = arg ?? new();
        text1.Value = $"是否要为{info.pName}献上礼物“{info.gifName}”？";
        text2.Value = $"(获得祝福的角色可在{info.time / 60}分钟内于女神像处复活)";
        price.Value = info.price < 1 ? "免费" : $"X{info.price}";
    }

    public void OnClickOk()
    {
        Close();
        info.clickOk?.Invoke();
    }

    public void OnClickQuit()
    {
        Close();
        info.clickQuit?.Invoke();
    }

    public sealed class Arg
    {
        /// <summary>The name of the player who gets the blessing.</summary>
        public string pName = "";
        public string gifName = "";

        /// <summary>How long the blessing lasts, in seconds.</summary>
        public int time;
        public int price;
        public Action? clickOk;
        public Action? clickQuit;
    }
}

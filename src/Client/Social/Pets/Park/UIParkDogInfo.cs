using DefProto;

namespace Client;

/// <summary>The window with information about a dog in the park. It opens when the player taps another player's dog.</summary>
public sealed class UIParkDogInfo : UIPopWindow<SCPetInfo>
{
    public Text m_DogCategoryTxt;
    public Text m_AgeTxt;
    public Text m_MasterTxt;
    public Text m_OtherMasterTxt;
    public Image[] m_IntimacyImageArray = [];
    public DogPicture dogPicture;

    /// <summary>A text for each command, which says whether the dog has learned it.</summary>
    public Text[] m_GraspTxtArray = [];

    protected override void OnOpened(SCPetInfo? arg)
    {
        if (arg is not { } info) return;
        if (info.OwnerName is [var owner, var other]) (m_MasterTxt.Value, m_OtherMasterTxt.Value) = ($"主人：{owner}", other);
        if (TableManager.Instance.GetPetShowByID(info.PetId) is { } row) m_DogCategoryTxt.Value = $"犬种：{row.Variety}";
        m_AgeTxt.Value = $"年龄：{PetDataManager.Instance.GetPetAge(info.BornTimestamp)}";
        DogCare.ShowHearts(m_IntimacyImageArray, info.RelationLevel);
        for (var i = 0; i < m_GraspTxtArray.Length; i++)
            m_GraspTxtArray[i].Value = i < DogLessons.GetLearnedCommandCount(info.MaxRelationLevel) ? "已掌握" : "未掌握";
        dogPicture.Show(GameManager.Instance.GetPlayer(info.PlayerId)?.m_ParkPetDogBase?.DogModelData);
    }

    public void OnClickClose() => Close();
}

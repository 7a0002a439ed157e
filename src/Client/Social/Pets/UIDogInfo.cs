/*
 * Fills the window from PetDataManager when it opens, and fills the texts, bars and hearts again
 * at each PetDogInfoUpdate event. The picture is drawn only on opening.
 */
namespace Client;

/// <summary>The window with information about the dog that the player owns with their partner.</summary>
public sealed class UIDogInfo : UIPopWindow
{
    private const int m_DefaultDogId = 1;

    public Text m_DogNameTxt;
    public Text m_DogCategoryTxt;
    public Text m_AgeTxt;
    public Text m_MasterTxt;
    public Text m_OtherMasterTxt;
    public Image[] m_IntimacyImageArray = [];

    /// <summary>The bars for food, cleanliness and mood, in this order.</summary>
    public CPDogInfo[] m_CPDogInfoArray = [];
    public DogPicture dogPicture;

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        PetDogInfoUpdate();
        dogPicture.Show(PetDataManager.Instance.PetDogData?.Aspect);
        EventDispatcher.Instance.AddListener(EventType.PetDogInfoUpdate, PetDogInfoUpdate);
    }

    public void OnClickClose() => Close();

    public void OnClickExplain() => UIManager.Instance.OpenPopWindow(UIDef.PetInfoIntroduce, args: UIDogInfoIntroduce.Type.ALL);

    public void PetDogInfoUpdate()
    {
        var pets = PetDataManager.Instance;
        // Without dog data the window keeps what it showed before.
        if (pets.PetDogData is not { } dog) return;
        m_DogNameTxt.Value = $"名字：{dog.Name}";
        var table = TableManager.Instance;
        // A missing look counts as ID 0. If the table has no row for the ID, the default dog's row
        // supplies the breed; if that is missing too, breed, owners and age stay unchanged.
        if ((table.GetPetShowByID(dog.Aspect?.PetId ?? 0) ?? table.GetPetShowByID(m_DefaultDogId)) is { } row)
        {
            m_DogCategoryTxt.Value = $"犬种：{row.Variety}";
            // The pattern needs at least two names, so with a shorter list both owner texts stay
            // as they are.
            if (pets.PetHouseInfo?.OwnerName is [var owner, var other, ..])
                (m_MasterTxt.Value, m_OtherMasterTxt.Value) = ($"主人：{owner}", other);
            m_AgeTxt.Value = $"年龄：{pets.GetSelfPetAge()}";
        }
        m_CPDogInfoArray[0].SetProgress(dog.FoodValue);
        m_CPDogInfoArray[1].SetProgress(dog.CleanValue);
        m_CPDogInfoArray[2].SetProgress(dog.FeelValue);
        DogCare.ShowHearts(m_IntimacyImageArray, dog.RelationLevel);
    }
}
